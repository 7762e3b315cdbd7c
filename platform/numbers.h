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
// The whole text as a number, with "," or "." as decimal sign. Blanks around the number are allowed. Throws
// TypeMismatch if the text is not a number.
double parseNumber(QStringView text);

// The nearest whole number. A half is rounded to the even number: 2.5 becomes 2. Throws Overflow if the type cannot
// hold the number.
qint16 roundToInt16(double value);
qint32 roundToInt32(double value);

QString withLeadingBlank(qint64 value);           // " 53", "-53": a blank stands in place of the plus sign
QString toShortText(double value);                // "1.5", ".5", "12"
QString upperHex(quint32 value, int digits = 1);  // "FF"; filled up with zeros to this number of digits
// The hexadecimal number that a text begins with, 0 if there is none. Throws Overflow if it exceeds 32 bits.
quint32 leadingHex(QStringView text);

}  // namespace platform
