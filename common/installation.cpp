#include "common/installation.h"

#include "common/messagetable.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace common {

QString languageFile() {
  return platform::programFolder() + "/../TolvLang.ini";
}

QString portFile() {
  return platform::programFolder() + "/../TolvIta.ini";
}

void speak(const QString& CodiceLingua) {
  platform::boxes::setLanguage(CodiceLingua);
  platform::setErrorLanguage(CodiceLingua);
}

QString languageFileText() {
  try {
    return platform::fromAnsi(platform::readFile(languageFile()));
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

QString portFileText(const QString& CodiceLingua, const QString& product) {
  try {
    return platform::fromAnsi(platform::readFile(portFile()));
  } catch (const platform::RunTimeError& error) {
    platform::boxes::exclamation(systemFileWarning(CodiceLingua, error.description()), setupFileTitle(product));
    return {};
  }
}

}  // namespace common
