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

QString decode(QByteArrayView content) {
  constexpr QByteArrayView mark("\xEF\xBB\xBF");
  if (content.contains('\0'))  // UTF-16, or a workbook
    throw Refused{notText};
  if (content.startsWith(mark))
    return QString::fromUtf8(content.sliced(mark.size()));
  return content.isValidUtf8() ? QString::fromUtf8(content) : platform::fromAnsi(content);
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

}  // namespace

CustomerFile readCustomerFile(const QString& path) {
  QString text = decode(platform::readFile(path));
  text.replace("\r\n", "\n").replace(u'\r', u'\n');
  CustomerFile file{.lines = {}, .isEmpty = text.isEmpty()};
  int number = 0;
  for (const QStringView line : QStringView(text).split(u'\n')) {
    ++number;
    if (!isBlank(line))
      file.lines.push_back({number, line.toString()});
  }
  return file;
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
  return plu;
}

QStringList LineReader::remarks() const {
  if (shortened_ == 0)
    return refusals_;
  return refusals_ + QStringList{session_.texts[descriptionsCut] + platform::spaced(shortened_)};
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

  plu.key = {QString::number(*type), split.fields[codeColumn]};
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

// A spreadsheet takes the codes of the first types for numbers: it rounds them and drops their leading zeros.
std::optional<LineReader::Fault> LineReader::codeFault(const PluKey& key) const {
  const CodeType type = key.codeType();
  if (type <= CodeType::UpcE && CHECKINSERTNEWBCR(trimBlanks(key.code), type, session_.language) != CodeFault::None)
    return Fault{wrongCode, key.code};
  if (storageFault({key.code, type}) != CodeFault::None)
    return Fault{tooLong, key.code};
  return {};
}

std::optional<Text> LineReader::numberFault(int field, QString& value) const {
  const Number kind = numbers[field - pluField::price];
  const Field& described = barCodePlus.fields[field];
  if (VERIFICANUMERI(value, kind == Number::Whole ? Digits::Whole : Digits::Decimal))
    return kind == Number::Amount ? wrongAmount : wrongNumber;
  if (value.size() > described.place.width)
    return tooLong;
  if (kind != Number::Amount)
    return {};

  const int decimals = amountDecimals(barCodePlus, target_.format);
  if (VALOREREGOLAC(value, decimals))  // "1.250" may well mean more than a thousand
    return wrongAmount;
  const int digits = target_.format.number(barCodePlus.format.amountDigits);
  const bool mayBeTooLong = digits > 0 && value.size() + decimals > digits && keeps(target_.format, described);
  return mayBeTooLong && VALOREREGOLAB(value, digits, decimals) ? std::optional(tooLong) : std::nullopt;
}

}  // namespace configurator
