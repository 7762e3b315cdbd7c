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

void speak(const QString& languageCode) {
  platform::boxes::setLanguage(languageCode);
  platform::setErrorLanguage(languageCode);
}

QString languageFileText() {
  try {
    return platform::fromAnsi(platform::readFile(languageFile()));
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

QString portFileText(const QString& languageCode, const QString& product) {
  try {
    return platform::fromAnsi(platform::readFile(portFile()));
  } catch (const platform::RunTimeError& error) {
    platform::boxes::exclamation(systemFileWarning(languageCode, error.description()), setupFileTitle(product));
    return {};
  }
}

}  // namespace common
