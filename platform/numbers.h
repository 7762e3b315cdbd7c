#pragma once

#include <QString>

// How the suite's files, commands and messages write numbers, whatever the regional settings of the computer are.
namespace platform {

// The number that a text begins with, 0 if there is none. The decimal sign is ".", and blanks are skipped even between
// digits.
double leadingNumber(QStringView text);
// The whole number that a text begins with, 0 if there is none. If it is too large for 64 bits, the nearest value that
// fits.
qint64 leadingInteger(QStringView text);
// The whole text as a number, with "," or "." as decimal sign. Throws TypeMismatch if it is anything else.
double strictNumber(QStringView text);

// The nearest whole number; a half is rounded to the even one. Throws Overflow if the type cannot hold it.
qint16 roundToInt16(double value);
qint32 roundToInt32(double value);

QString withLeadingBlank(qint64 value);           // " 53", "-53": the form of error numbers and list items
QString toShortestText(double value);             // "1.5", ".5", "12"
QString upperHex(quint32 value, int digits = 1);  // "FF"; filled up with zeros to this number of digits
quint32 leadingHex(QStringView text);             // up to the first character that is no digit

}  // namespace platform
