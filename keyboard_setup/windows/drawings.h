#pragma once

#include <QString>

namespace keyboard_setup {

QString drawingFile(const QString& name);  // as in keyboard_setup/pictures

}  // namespace keyboard_setup
