#pragma once

#include <QString>

// All functions return false if they fail, after telling the user why.
namespace keyboard_setup {

bool readTextFile(const QString& path, QString& text);

// Adds a line break at the end of the text.
bool writeTextFile(const QString& path, const QString& text);
// Replaces the file, and keeps its old content in a file with the extension ".bak", whose path `backup` gets. If the
// file has this text already, nothing is written. If the function fails, both files stay as they were.
bool writeWithBackup(const QString& path, const QString& text, QString& backup);

}  // namespace keyboard_setup
