#include "configurator/core/maskname.h"

#include <algorithm>

#include "platform/boxes.h"

namespace configurator {

QString NUOVOPROFILO() {
  const QString name =
      platform::boxes::input("Introduci l'identificativo per una nuova 'maschera' \n(senza estensione).");
  if (name.trimmed().isEmpty())
    return {};
  const bool valid = std::all_of(name.begin(), name.end(), [](QChar character) {
    return character == u'_' || (character.unicode() < 128 && character.isLetterOrNumber());
  });
  if (valid)
    return name;
  platform::boxes::information("      Introdurre un nome valido  !     ");
  return {};
}

}  // namespace configurator
