#pragma once

#include <QString>

#include "configurator/core/session.h"

// What the editors check before a value goes to the register or into a file. A rule is true when the value breaks it.
// "," and "." are both decimal signs on entry. A caller that stores a value replaces its "." by ",".
namespace configurator {

bool isWrongDate(const Session& session, const QString& date);  // day and month, in the register's order
bool hasForbiddenCharacter(const Session& session, const QString& text);

QString withoutPadding(const QString& text);  // that fills it up at its end: blanks in front are how a line is centred
QString shortened(const QString& text, int longest);  // as much of it as there is room for

// What a text loses in a place of so many bytes, which does not give it back as it was typed.
enum class Loss { None, Letters, End };
Loss lossInPlace(const QString& text, int width);

enum class Digits { Decimal, Whole };
bool isWrongNumber(const QString& value, Digits digits = Digits::Decimal);

// Of the answer to a question for a whole number; empty: it has none.
QString wholeNumberFault(const Texts& texts, const QString& answer, int lowest, int highest);

bool mayMeanThousands(const QString& number);                         // "1.500"
bool exceeds(const QString& value, int longest);                      // as typed
bool exceedsInFull(const QString& value, int longest, int decimals);  // once it has all its decimals
bool hasTooManyDecimals(const QString& value, int decimals = 2);      // so many at most

}  // namespace configurator
