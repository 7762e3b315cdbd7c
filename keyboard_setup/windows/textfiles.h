#pragma once

#include <QString>

// All functions return false if they fail, after telling the user why.
namespace keyboard_setup {

bool readTextFile(const QString& path, QString& text);

// Adds a line break at the end of the text.
bool writeTextFile(const QString& path, const QString& text);
// Replaces the file, and keeps its old content in a file with the extension ".bak". If the file has this text already,
// nothing is written. `backup` gets the path of the ".bak" file if that was written, even if the function then fails.
bool writeWithBackup(const QString& path, const QString& text, QString& backup);

}  // namespace keyboard_setup
