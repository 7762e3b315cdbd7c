#pragma once

#include <QString>

namespace keyboard_setup {

QString drawingFile(const QString& baseName);  // `baseName`: a file in keyboard_setup/pictures, without its extension

}  // namespace keyboard_setup
