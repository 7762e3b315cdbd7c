#pragma once

#include <QString>

// The INI files that all programs of the suite share, and the language of the programs' messages. The INI files lie in
// the launcher's folder, which contains the folders of the other programs.
namespace common {

QString languageSettingsPath();  // TolvLang.ini
QString portSettingsPath();      // TolvIta.ini

// Sets the language of the buttons in boxes and of the texts of run-time errors. An unknown code changes nothing.
void setMessageLanguage(const QString& languageCode);

// Returns the whole text of TolvLang.ini, for tools that parse it themselves. Returns an empty text if the file cannot
// be read.
QString readLanguageSettingsText();
// Returns the whole text of TolvIta.ini in the same way. If the file cannot be read, also shows a warning with the
// product's name in its title.
QString readPortSettingsTextOrWarn(const QString& languageCode, const QString& product);

}  // namespace common
