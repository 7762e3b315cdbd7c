#include "common/installation.h"

#include "common/messagetable.h"
#include "platform/ansi.h"
#include "platform/boxes.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace common {

QString languageSettingsPath() {
  return platform::programFolder() + "/../TolvLang.ini";
}

QString portSettingsPath() {
  return platform::programFolder() + "/../TolvIta.ini";
}

void setMessageLanguage(const QString& languageCode) {
  platform::boxes::setLanguage(languageCode);
  platform::setErrorLanguage(languageCode);
}

QString readLanguageSettingsText() {
  try {
    return platform::fromAnsi(platform::readFile(languageSettingsPath()));
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

QString readPortSettingsTextOrWarn(const QString& languageCode, const QString& product) {
  try {
    return platform::fromAnsi(platform::readFile(portSettingsPath()));
  } catch (const platform::RunTimeError& error) {
    platform::boxes::warning(portSettingsWarningText(languageCode, error.description()), setupErrorTitle(product));
    return {};
  }
}

}  // namespace common
