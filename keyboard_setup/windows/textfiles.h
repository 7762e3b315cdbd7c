#pragma once

#include <QString>

namespace keyboard_setup {

bool readTextFileOrWarn(const QString& path, QString& text);

// Adds a line break at the end of the text.
bool writeTextFileOrWarn(const QString& path, const QString& text);
// Keeps the former file with the extension ".bak". If the file has this text already, nothing is written.
bool replaceKeepingBackupOrWarn(const QString& path, const QString& text);

}  // namespace keyboard_setup
