#pragma once

#include <QString>

#include "configurator/core/session.h"

// Checks of values before they are sent to the register or saved. A check that returns bool is true if the value is
// wrong. Both "," and "." are accepted as the decimal separator. Files and the register use ",", so the caller replaces
// "." before it stores a number.
namespace configurator {

// Expects the day and the month in the register's order, two digits each.
bool isInvalidDate(const Session& session, const QString& date);
bool hasForbiddenCharacter(const Session& session, const QString& text);

QString withoutTrailingBlanks(const QString& text);     // blanks in front stay, as they may centre a line
QString shortened(const QString& text, int maxLength);  // a text that is too long is trimmed and then cut off

// How a text would change if it were stored in a field of `width` bytes: it has characters that cannot be stored, or
// its end would be cut off.
enum class Loss { None, Characters, Truncation };
Loss lossWhenStored(const QString& text, int width);

enum class NumberKind { Decimal, Integer };
bool isInvalidNumber(const QString& value, NumberKind kind = NumberKind::Decimal);  // false for an empty text

// Checks what the user has typed into a box that asks for a whole number. Returns what is wrong with it, or an empty
// text.
QString integerFaultMessage(const Texts& texts, const QString& text, int min, int max);

bool mayMeanThousands(const QString& number);  // true for "1.500", which may mean 1500 or one and a half
// True if the text is not a number or has more than `maxDigits` digits, decimals included. For an empty text, this
// function and the next two return false.
bool hasTooManyDigits(const QString& value, int maxDigits);
// Whether a number has more than `maxDigits` digits when it is written with `reservedDecimals` decimals. With two
// decimals, "5" is written "5,00" and has three digits.
bool isTooLongWithDecimals(const QString& value, int maxDigits, int reservedDecimals);
bool hasTooManyDecimals(const QString& value, int maxDecimals = 2);

}  // namespace configurator
