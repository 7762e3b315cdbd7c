#pragma once

#include <QString>

// Numbers and texts as the suite's files, commands and messages spell them, whatever the computer's own settings are.
namespace platform {

// The number a text begins with: blanks skipped wherever they stand, "." as decimal sign, 0 when there is none.
double leadingNumber(QStringView text);
qint64 leadingInteger(QStringView text);  // its digits up to any other character; the nearest value that fits
// The whole text as a number, "," or "." as decimal sign; anything else is a TypeMismatch.
double strictNumber(QStringView text);

// Nearest whole number, halves to the even neighbour; Overflow outside the range.
qint16 toInt16(double value);
qint32 toInt32(double value);

QString spaced(qint64 value);                     // " 53", "-53": the form of error numbers and list items
QString shortest(double value);                   // "1.5", ".5", "12"
QString upperHex(quint32 value, int digits = 1);  // "FF"; with leading zeros up to so many digits
quint32 leadingHex(QStringView text);             // reads up to the first character that is no digit

}  // namespace platform
