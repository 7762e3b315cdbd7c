#pragma once

#include <QString>

namespace keyboard_setup {

QString hexDump(QByteArrayView data);  // two digits and two blanks for each byte, 16 to a line
qint32 hexNumber(QStringView text);    // -1: the text is no hexadecimal number, or the number is too large

}  // namespace keyboard_setup
