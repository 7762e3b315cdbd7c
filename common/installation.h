#pragma once

#include <QString>

// The files in the launcher's folder that all programs share, and the language of their messages. The launcher's folder
// is the one above each tool's own.
namespace common {

QString languageFile();  // TolvLang.ini
QString portFile();      // TolvIta.ini

// Sets the language of the buttons in boxes and of the texts of run-time errors. An unknown code changes nothing.
void speak(const QString& languageCode);

// The whole text of TolvLang.ini and of TolvIta.ini, for tools that parse these files themselves. Empty if the file
// cannot be read; portFileText() then also warns the user, in a box with the product's name.
QString languageFileText();
QString portFileText(const QString& languageCode, const QString& product);

}  // namespace common
