#include "configurator/core/rules.h"

#include <QDate>
#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

bool isDigit(QChar character) {
  return character >= u'0' && character <= u'9';
}

bool isAsciiLetter(QChar character) {
  return (character >= u'A' && character <= u'Z') || (character >= u'a' && character <= u'z');
}

std::optional<double> parseNumber(const QString& value) {
  try {
    return platform::parseNumber(value);
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

qsizetype lengthOf(double integer) {
  return QString::number(integer, 'f', 0).size();
}

struct Amount {
  double number = 0;
  qsizetype decimals = 0;
  bool isInteger = true;  // typed without a decimal separator
};

std::optional<Amount> parseAmount(const QString& value) {
  const std::optional<double> number = parseNumber(value);
  if (!number)
    return {};
  const qsizetype separator = std::max(value.indexOf(u','), value.indexOf(u'.'));
  return Amount{
      .number = *number, .decimals = separator < 0 ? 0 : value.size() - separator - 1, .isInteger = separator < 0};
}

}  // namespace

bool isInvalidDate(const Session& session, const QString& date) {
  if (date.size() != 4 || !std::all_of(date.begin(), date.end(), isDigit))
    return true;
  const bool isMonthFirst = session.dateOrder == 1 || session.dateOrder == 2;
  const int first = date.left(2).toInt();
  const int second = date.mid(2).toInt();
  constexpr int leapYear = 2000;  // a holiday may be the 29th of February
  return !(isMonthFirst ? QDate::isValid(leapYear, first, second) : QDate::isValid(leapYear, second, first));
}

bool hasForbiddenCharacter(const Session& session, const QString& text) {
  const bool allowsAccents = session.language != common::Language::Italian || session.has(common::ExtendedCharacters);
  return !std::all_of(text.begin(), text.end(), [allowsAccents](QChar character) {
    if (allowsAccents)
      return character >= u' ' && character.unicode() <= 255;
    return isDigit(character) || isAsciiLetter(character) || QStringView(u"_().,=*&-/'%@ ").contains(character);
  });
}

QString withoutTrailingBlanks(const QString& text) {
  qsizetype length = text.size();
  while (length > 0 && text[length - 1] == u' ')
    --length;
  return text.left(length);
}

QString shortened(const QString& text, int maxLength) {
  return text.size() > maxLength ? withoutTrailingBlanks(platform::trimBlanks(text).left(maxLength)) : text;
}

// Control characters count as characters that cannot be stored: a line end would cut a record of a pen drive's file in
// two.
Loss lossWhenStored(const QString& text, int width) {
  if (!platform::fitsAnsiLine(text))
    return Loss::Characters;
  return withoutTrailingBlanks(text).size() > width ? Loss::Truncation : Loss::None;
}

bool isInvalidNumber(const QString& value, NumberKind kind) {
  const auto digitCount = std::count_if(value.begin(), value.end(), isDigit);
  const auto separatorCount = value.count(u',') + value.count(u'.');
  const bool isNumber = digitCount > 0 && separatorCount <= (kind == NumberKind::Integer ? 0 : 1);
  return !value.isEmpty() && !(isNumber && digitCount + separatorCount == value.size());
}

QString integerFaultMessage(const Texts& texts, const QString& text, int min, int max) {
  constexpr auto wholeNumberIn = Text{1376};
  const QString digits = platform::trimBlanks(text);
  const bool isNumber = !digits.isEmpty() && !isInvalidNumber(digits, NumberKind::Integer);
  const qint64 number = platform::leadingInteger(digits);
  return isNumber && number >= min && number <= max ? QString()
                                                    : texts[wholeNumberIn] + QString("%1 - %2").arg(min).arg(max);
}

bool mayMeanThousands(const QString& number) {
  constexpr int groupSize = 3;
  const qsizetype separator = number.indexOf(u'.');
  return separator > 0 && number.size() - separator == 1 + groupSize;
}

bool hasTooManyDigits(const QString& value, int maxDigits) {
  const std::optional<Amount> amount = parseAmount(value);
  if (!amount)
    return !value.isEmpty();
  const qsizetype integerDigits = amount->isInteger ? value.size() : lengthOf(std::trunc(amount->number));
  return integerDigits + amount->decimals > maxDigits;
}

bool isTooLongWithDecimals(const QString& value, int maxDigits, int reservedDecimals) {
  const std::optional<double> number = parseNumber(value);
  return number ? lengthOf(std::floor(*number)) + reservedDecimals > maxDigits : !value.isEmpty();
}

bool hasTooManyDecimals(const QString& value, int maxDecimals) {
  const std::optional<Amount> amount = parseAmount(value);
  return amount ? amount->decimals > maxDecimals : !value.isEmpty();
}

}  // namespace configurator
