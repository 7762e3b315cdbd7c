#include "configurator/import/customerfile.h"

#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/endmark.h"
#include "configurator/import/refused.h"
#include "platform/ansi.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::trimBlanks;

constexpr auto wrongType = Text{877};
constexpr auto noSeparator = Text{879};
constexpr auto noCode = Text{880};
constexpr auto notText = Text{1750};
constexpr auto quoted = Text{1751};
constexpr auto wrongCharacter = Text{1752};
constexpr auto tooManyFields = Text{1753};
constexpr auto wrongCode = Text{1754};
constexpr auto wrongAmount = Text{1755};
constexpr auto wrongNumber = Text{1756};
constexpr auto tooLong = Text{1757};
constexpr auto descriptionsCut = Text{1762};
constexpr auto codesRepeated = Text{1404};

constexpr int typeColumn = 0;
constexpr int codeColumn = 1;
constexpr int firstFieldColumn = 2;

// What the fields after the description hold.
enum class Number { Amount, Whole };
constexpr Number numbers[] = {
    Number::Amount, Number::Amount, Number::Amount, Number::Amount,  // prices
    Number::Whole,  Number::Whole,  Number::Whole,  Number::Whole,   // department, logo, promotion kind, flags
    Number::Amount, Number::Amount,                                  // HALO, LALO
    Number::Whole,                                                   // promotion form
    Number::Amount,                                                  // recycling fee
    Number::Amount,                                                  // stock
};
static_assert(std::size(numbers) == pluField::stock);

// Whether most of the lines that could tell are in that encoding, which no other resembles.
bool isUtf8(const QList<QByteArray>& lines) {
  qsizetype balance = 0;
  for (const QByteArray& line : lines)
    if (std::ranges::any_of(line, [](char byte) { return (byte & 0x80) != 0; }))
      balance += line.isValidUtf8() ? 1 : -1;
  return balance >= 0;
}

// A list may be put together from several. A line that is no UTF-8 where the others are has lost a part of a letter.
QString decode(const QByteArray& line, bool othersAreUtf8) {
  const QString text = QString::fromUtf8(line);
  return othersAreUtf8 || (line.isValidUtf8() && platform::fitsAnsi(text)) ? text : platform::fromAnsi(line);
}

bool isBlank(QStringView text) {
  return std::ranges::all_of(text, [](QChar character) { return character == u' '; });
}

// The codes that Windows-1252 leaves open read as control characters; they are the accents of some other page.
bool isPrintable(QStringView line) {
  const auto isControl = [](QChar character) {
    const char16_t code = character.unicode();
    return code < u' ' || (code >= 0x7f && code < 0xa0);
  };
  return platform::fitsAnsi(line) && std::ranges::none_of(line, isControl);
}

std::optional<int> typeIn(const QString& text) {
  try {
    const double number = platform::strictNumber(text);
    const bool isKnown =
        (number >= int(CodeType::Ean13) && number <= int(CodeType::Scales)) || number == int(CodeType::DataMatrix);
    return isKnown && number == int(number) ? std::optional(int(number)) : std::nullopt;
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

bool hasOnlyDigits(CodeType type) {
  return type != CodeType::Code39 && type != CodeType::DataMatrix;
}

// A spreadsheet takes codes for numbers: it rounds them, gives them an exponent and drops their leading zeros.
bool isSpoilt(const PluKey& key) {
  const CodeType type = key.codeType();
  if (type == CodeType::Scales)  // whose length is the register's affair
    return std::ranges::any_of(key.code, [](QChar character) { return character < u'0' || character > u'9'; });
  const CodeFault fault = CHECKINSERTNEWBCR(key.code, type, common::Language::Italian);  // which has all of them
  return fault == CodeFault::Character || (fault == CodeFault::Length && hasOnlyDigits(type));
}

}  // namespace

CustomerFile readCustomerFile(const QString& path) {
  constexpr QByteArrayView mark("\xEF\xBB\xBF");
  QByteArray content = platform::readFile(path);
  if (content.contains('\0'))  // UTF-16, or a workbook
    throw Refused{notText};
  const bool isMarked = content.startsWith(mark);
  if (isMarked)
    content.remove(0, mark.size());
  content.replace("\r\n", "\n").replace('\r', '\n');
  const QList<QByteArray> lines = content.split('\n');
  const bool inUtf8 = isMarked || isUtf8(lines);
  CustomerFile file{.lines = {}, .isEmpty = content.isEmpty()};
  int number = 0;
  for (const QByteArray& line : lines) {
    ++number;
    if (const QString text = decode(line, inUtf8); !isBlank(text))
      file.lines.push_back({number, text});
  }
  return file;
}

void CodeCount::add(const QString& code) {
  constexpr int mostNamed = 5;
  if (++count_ <= mostNamed)
    first_ += code;
}

QString CodeCount::text() const {
  return platform::spaced(count_) + " (" + first_.join(", ") + (count_ > first_.size() ? ", ...)" : ")");
}

PluKey withoutFilling(PluKey key) {
  if (hasOnlyDigits(key.codeType()))
    key.code = trimBlanks(key.code);
  return key;
}

LineReader::LineReader(const Session& session, Target target) : session_(session), target_(std::move(target)) {}

std::optional<Plu> LineReader::read(const CustomerLine& line) {
  Plu plu;
  if (const std::optional<Fault> fault = parse(line.text, plu)) {
    constexpr qsizetype mostShown = 24;
    refusals_ += session_.texts[fault->reason] + platform::spaced(line.number) +
                 (fault->value.isEmpty() ? QString() : " : " + fault->value.left(mostShown));
    return {};
  }
  if (QString& description = plu.texts[pluField::description]; description.size() > target_.descriptionLength) {
    description = withoutLastBlanks(description.left(target_.descriptionLength));
    ++shortened_;
  }
  if (const QString name = plu.key.type + ' ' + plu.key.code; !codes_.contains(name)) {
    codes_ += name;
  } else if (!repeated_.contains(name)) {
    repeated_ += name;
    repeatedCodes_.add(plu.key.code);
  }
  return plu;
}

QStringList LineReader::remarks() const {
  QStringList remarks;
  if (shortened_ > 0)
    remarks += session_.texts[descriptionsCut] + platform::spaced(shortened_);
  if (!repeatedCodes_.isEmpty())
    remarks += session_.texts[codesRepeated] + repeatedCodes_.text();
  return remarks;
}

std::optional<LineReader::Fault> LineReader::parse(const QString& line, Plu& plu) const {
  if (line.count(u';') >= common::CampiRisposta::Count)
    return Fault{tooManyFields};
  const common::RecordSplit split = common::ASSEGNACOMANDO(line, common::FirstField::Text);
  if (!split.separated)
    return Fault{noSeparator};
  for (int column = 0; column <= split.last; ++column)
    if (QStringView(split.fields[column]).trimmed().startsWith(u'"'))
      return Fault{quoted, split.fields[column]};
  if (split.secondBlank())
    return Fault{noCode};
  const std::optional<int> type = typeIn(split.fields[typeColumn]);
  if (!type)
    return Fault{wrongType};
  if (!isPrintable(line))
    return Fault{wrongCharacter};

  plu.key = withoutFilling({QString::number(*type), split.fields[codeColumn]});
  if (std::optional<Fault> fault = codeFault(plu.key))
    return fault;
  plu.texts.resize(std::ssize(barCodePlus.fields));
  const QString& description = split.fields[firstFieldColumn];
  plu.texts[pluField::description] =
      target_.indent == Indent::Kept ? withoutLastBlanks(description) : trimBlanks(description);
  for (int field = pluField::price; field <= pluField::stock; ++field) {
    const QString& written = split.fields[firstFieldColumn + field];
    if (isBlank(written) || !target_.takes(field))
      continue;
    plu.texts[field] = trimBlanks(written);
    if (const std::optional<Text> reason = numberFault(field, plu.texts[field]))
      return Fault{*reason, written};
  }
  return {};
}

std::optional<LineReader::Fault> LineReader::codeFault(const PluKey& key) const {
  if (isSpoilt(key))
    return Fault{wrongCode, key.code};
  if (storageFault({key.code, key.codeType()}) != CodeFault::None)
    return Fault{tooLong, key.code};
  return {};
}

std::optional<Text> LineReader::numberFault(int field, QString& value) const {
  constexpr int decimals = 2;
  const Number kind = numbers[field - pluField::price];
  const Field& described = barCodePlus.fields[field];
  if (VERIFICANUMERI(value, kind == Number::Whole ? Digits::Whole : Digits::Decimal))
    return kind == Number::Amount ? wrongAmount : wrongNumber;
  if (value.size() > described.place.width)
    return tooLong;
  if (kind != Number::Amount)
    return {};

  const qsizetype comma = value.indexOf(u',');
  if (comma >= 0 && value.size() - comma - 1 > decimals)  // "1.250" may well mean more than a thousand
    return wrongAmount;
  const int digits = target_.format.number(barCodePlus.format.amountDigits);
  const bool mayBeTooLong = digits > 0 && value.size() + decimals > digits && keeps(target_.format, described);
  return mayBeTooLong && VALOREREGOLAB(value, digits, decimals) ? std::optional(tooLong) : std::nullopt;
}

}  // namespace configurator
