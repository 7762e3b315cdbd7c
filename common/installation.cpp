#include "common/installation.h"

#include "common/messagetable.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace common {

QString languageFilePath() {
  return platform::programFolder() + "/../TolvLang.ini";
}

QString portFilePath() {
  return platform::programFolder() + "/../TolvIta.ini";
}

void setMessageLanguage(const QString& languageCode) {
  platform::boxes::setLanguage(languageCode);
  platform::setErrorLanguage(languageCode);
}

QString readLanguageFileText() {
  try {
    return platform::fromAnsi(platform::readFile(languageFilePath()));
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

QString readPortFileOrWarn(const QString& languageCode, const QString& product) {
  try {
    return platform::fromAnsi(platform::readFile(portFilePath()));
  } catch (const platform::RunTimeError& error) {
    platform::boxes::exclamation(systemFileWarningText(languageCode, error.description()), setupErrorBoxTitle(product));
    return {};
  }
}

}  // namespace common
