#include "configurator/core/columnmappingname.h"

#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {

QString askNewColumnMappingName() {
  const auto isMissing = [](const QString& name) { return name.trimmed().isEmpty(); };
  const auto validate = [&](const QString& name) {
    return isMissing(name) || platform::hasOnlyWordCharacters(name) ? QString()
                                                                    : "      Introdurre un nome valido  !     ";
  };
  const QString name =
      platform::boxes::askUntilValid("Introduci l'identificativo per una nuova 'maschera' \n(senza estensione).", {},
                                     {}, validate, platform::boxes::Icon::Information);
  return isMissing(name) ? QString() : name;
}

}  // namespace configurator
