#pragma once

#include <QString>

// What a tool finds in the launcher's folder, which is one above its own, and what every program does with it.
namespace common {

QString languageFile();  // TolvLang.ini
QString portFile();      // TolvIta.ini

// The buttons of boxes and the texts of run-time errors follow; a code that the suite has no words for changes nothing.
void speak(const QString& languageCode);

// For the tools that scan the two files themselves. Empty when the file cannot be read, which for the port is worth a
// warning in the product's name.
QString languageFileText();
QString portFileText(const QString& languageCode, const QString& product);

}  // namespace common
