#pragma once

#include <QString>

namespace keyboard_setup {

QString hexDump(QByteArrayView data);     // two digits and two blanks for each byte, 16 to a line
qint32 parseHexNumber(QStringView text);  // -1: a character is no hexadecimal digit, or the number is too large

}  // namespace keyboard_setup
