#include "platform/numbers.h"

#include <QVarLengthArray>
#include <cctype>
#include <cmath>
#include <limits>

#include "platform/blanks.h"
#include "platform/errors.h"

namespace platform {
namespace {

using Characters = QVarLengthArray<char, 64>;

bool isDigit(char character) {
  return character >= '0' && character <= '9';
}

bool isSign(char character) {
  return character == '+' || character == '-';
}

// The text without blanks and tabs. A character outside Latin-1 becomes NUL, which ends a number.
Characters latin1WithoutBlanks(QStringView text) {
  Characters characters;
  for (const QChar character : text)
    if (character != u' ' && character != u'\t')
      characters.append(character.toLatin1());
  return characters;
}

// How many characters at the start of the text form a decimal number; 0: none.
qsizetype numberLength(const Characters& text) {
  const auto skipDigits = [&text](qsizetype from) {
    while (from < text.size() && isDigit(text[from]))
      ++from;
    return from;
  };
  const auto skipSign = [&text](qsizetype from) { return from < text.size() && isSign(text[from]) ? from + 1 : from; };

  const qsizetype integerBegin = skipSign(0);
  qsizetype end = skipDigits(integerBegin);
  qsizetype digitCount = end - integerBegin;
  if (end < text.size() && text[end] == '.') {
    const qsizetype fractionBegin = end + 1;
    end = skipDigits(fractionBegin);
    digitCount += end - fractionBegin;
  }
  if (digitCount == 0)
    return 0;
  if (end < text.size() && (text[end] == 'E' || text[end] == 'e')) {
    const qsizetype exponentBegin = skipSign(end + 1);
    if (const qsizetype exponentEnd = skipDigits(exponentBegin); exponentEnd > exponentBegin)
      end = exponentEnd;
  }
  return end;
}

double toNumber(const Characters& text, qsizetype length) {
  return QByteArrayView(text.data(), length).toDouble();
}

template <typename Integer>
Integer roundTo(double value) {
  const double rounded = std::nearbyint(value);
  if (!(rounded >= std::numeric_limits<Integer>::min() && rounded <= std::numeric_limits<Integer>::max()))
    throw RunTimeError(ErrorNumber::Overflow);
  return static_cast<Integer>(rounded);
}

QString withoutLeadingZero(QString number) {
  if (const qsizetype index = number.startsWith(u'-') ? 1 : 0; number.mid(index, 2) == u"0.")
    number.remove(index, 1);
  return number;
}

}  // namespace

double leadingNumber(QStringView text) {
  const Characters characters = latin1WithoutBlanks(text);
  return toNumber(characters, numberLength(characters));
}

qint64 leadingInteger(QStringView text) {
  const Characters characters = latin1WithoutBlanks(text);
  const qsizetype digitsBegin = !characters.isEmpty() && isSign(characters[0]) ? 1 : 0;
  qsizetype end = digitsBegin;
  while (end < characters.size() && isDigit(characters[end]))
    ++end;
  bool fits = false;
  const qint64 value = QByteArrayView(characters.data(), end).toLongLong(&fits);
  if (fits || end == digitsBegin)
    return value;
  using Limits = std::numeric_limits<qint64>;
  return characters[0] == '-' ? Limits::min() : Limits::max();
}

double parseNumber(QStringView text) {
  Characters characters;
  const QString trimmedText = trimBlanks(text);
  for (const QChar character : trimmedText)
    characters.append(character == u',' ? '.' : character.toLatin1());
  const qsizetype length = numberLength(characters);
  if (length == 0 || length != characters.size())
    throw RunTimeError(ErrorNumber::TypeMismatch);
  return toNumber(characters, length);
}

qint16 roundToInt16(double value) {
  return roundTo<qint16>(value);
}

qint32 roundToInt32(double value) {
  return roundTo<qint32>(value);
}

QString withLeadingBlank(qint64 value) {
  return (value < 0 ? QString() : QStringLiteral(" ")) + QString::number(value);
}

QString toShortText(double value) {
  return withoutLeadingZero(QString::number(value, 'G', 15));
}

QString upperHex(quint32 value, int digits) {
  return QString::number(value, 16).toUpper().rightJustified(digits, u'0');
}

quint32 leadingHex(QStringView text) {
  const Characters characters = latin1WithoutBlanks(text);
  qsizetype end = 0;
  while (end < characters.size() && std::isxdigit(static_cast<unsigned char>(characters[end])))
    ++end;
  bool fits = false;
  const quint32 value = QByteArrayView(characters.data(), end).toUInt(&fits, 16);
  if (!fits && end > 0)
    throw RunTimeError(ErrorNumber::Overflow);
  return value;
}

}  // namespace platform
