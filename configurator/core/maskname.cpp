#include "configurator/core/maskname.h"

#include "platform/boxes.h"
#include "platform/files.h"

namespace configurator {

QString NUOVOPROFILO() {
  const QString name =
      platform::boxes::input("Introduci l'identificativo per una nuova 'maschera' \n(senza estensione).");
  if (name.trimmed().isEmpty())
    return {};
  if (platform::isPlainName(name))
    return name;
  platform::boxes::information("      Introdurre un nome valido  !     ");
  return {};
}

}  // namespace configurator
