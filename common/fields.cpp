#include "common/fields.h"

#include <QStringList>
#include <algorithm>
#include <charconv>

#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/numbers.h"

namespace common {
namespace {

using platform::ErrorNumber;
using platform::RunTimeError;

constexpr int lengthBase = 32;  // length character of an empty field
constexpr int maxFieldLength = 255 - lengthBase;

}  // namespace

double Fields::leadingNumber(int index) const {
  return platform::leadingNumber((*this)[index]);
}

int Fields::integer(int index) const {
  return platform::roundToInt32(leadingNumber(index));
}

void appendField(QByteArray& bytes, QStringView text) {
  if (text.size() > maxFieldLength)
    throw RunTimeError(ErrorNumber::InvalidCall);
  bytes += static_cast<char>(lengthBase + text.size());
  if (!text.isEmpty())  // most fields are empty
    bytes += platform::toAnsi(text);
}

QByteArray encodeField(QStringView text) {
  QByteArray field;
  appendField(field, text);
  return field;
}

QByteArray encodeField(qint64 number) {
  char field[24];
  const char* const end = std::to_chars(field + 1, std::end(field), number).ptr;
  field[0] = static_cast<char>(lengthBase + (end - field) - 1);
  return {field, end - field};
}

Fields parseAnswer(QByteArrayView answer) {
  if (answer.isEmpty())
    throw RunTimeError(ErrorNumber::InvalidCall);
  Fields fields;
  for (int index = 0; !answer.isEmpty(); ++index) {
    if (index == Fields::Count)
      throw RunTimeError(ErrorNumber::OutOfRange);
    const int length = static_cast<unsigned char>(answer.front()) - lengthBase;
    if (length < 0)
      throw RunTimeError(ErrorNumber::InvalidCall);
    answer = answer.sliced(1);
    const QByteArrayView text = answer.first(std::min<qsizetype>(length, answer.size()));
    answer = answer.sliced(text.size());
    // A single blank stands for an empty text. Field 0, which echoes the command, is the exception: a blank in it is
    // kept, and an empty field 0 is read as a blank.
    if (index == 0 && length == 0)
      fields[index] = QStringLiteral(" ");
    else if (index == 0 || text != " ")
      fields[index] = platform::fromAnsi(text);
  }
  return fields;
}

RecordSplit splitRecord(const QString& record, FirstField firstField) {
  const QStringList parts = record.split(u';');
  if (parts.size() > Fields::Count)
    throw RunTimeError(ErrorNumber::OutOfRange);
  RecordSplit split;
  split.lastIndex = static_cast<int>(parts.size()) - 1;
  split.hasSeparator = split.lastIndex > 0;
  for (int index = 0; index <= split.lastIndex; ++index)
    split.fields[index] = parts[index];
  // Without a ";" the record is read as a number even for FirstField::Text, so "0012" becomes "12".
  if (firstField == FirstField::Number || !split.hasSeparator)
    split.fields[0] = platform::toShortText(platform::leadingNumber(parts[0]));
  return split;
}

}  // namespace common
