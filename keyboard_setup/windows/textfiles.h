#pragma once

#include <QString>

// Whole text files. What goes wrong is shown to the user, and the result is false.
namespace keyboard_setup {

bool readTextFile(const QString& path, QString& text);

// Ends the text with a line break.
bool writeTextFile(const QString& path, const QString& text);
// The file that it replaces stays, with the extension ".bak", unless it holds the same.
bool replaceTextFile(const QString& path, const QString& text);

}  // namespace keyboard_setup
