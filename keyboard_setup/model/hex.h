#pragma once

#include <QString>

namespace keyboard_setup {

QString HexDump(QByteArrayView data);  // two digits and two blanks for each byte, 16 to a line
qint32 HexToLong(QStringView text);    // -1 for what is no such number, or too large

}  // namespace keyboard_setup
