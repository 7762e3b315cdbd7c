#include "configurator/import/articlecsv.h"

#include <QRegularExpression>

#include "configurator/core/messages.h"
#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/import/invalidfile.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using platform::trimBlanks;

constexpr auto wrongType = Text{877};
constexpr auto noSeparator = Text{879};
constexpr auto noCode = Text{880};
constexpr auto notTextFile = Text{1750};
constexpr auto quotesNotAllowed = Text{1751};
constexpr auto wrongCharacter = Text{1752};
constexpr auto tooManyFields = Text{1753};
constexpr auto wrongCode = Text{1754};
constexpr auto wrongAmount = Text{1755};
constexpr auto wrongNumber = Text{1756};
constexpr auto tooLong = Text{1757};
constexpr auto descriptionsShortened = Text{1762};
constexpr auto codesRepeated = Text{1404};
constexpr auto linePrefix = Text{1482};
constexpr auto checkDigitsWrong = Text{1483};
constexpr auto noValidLine = Text{1485};
constexpr auto fileEmpty = Text{881};

constexpr int typeColumn = 0;
constexpr int codeColumn = 1;
constexpr int firstFieldColumn = 2;

// What a list of articles holds for each field of a PLU, from the third column on. The first two columns are the type
// and the code. None: the field is not imported.
enum class ColumnType { Text, Amount, Integer, None };
constexpr ColumnType columnTypes[] = {
    ColumnType::Text,  // description
    ColumnType::Amount,  ColumnType::Amount,
    ColumnType::Amount,  ColumnType::Amount,  // prices
    ColumnType::Integer, ColumnType::Integer,
    ColumnType::Integer, ColumnType::Integer,  // department, logo, promotion number, flags
    ColumnType::Amount,  ColumnType::Amount,   // HALO, LALO
    ColumnType::Integer,                       // promotion type
    ColumnType::Amount,                        // recycling fee
    ColumnType::Amount,                        // stock
    ColumnType::None,    ColumnType::None,
    ColumnType::None,    ColumnType::None,  // links to a discount and a mark-up
};
static_assert(std::size(columnTypes) == pluField::count,
              "a field of the bar-code PLUs needs its column in a list of articles");

bool isAscii(QByteArrayView content) {
  return std::ranges::none_of(content, [](char byte) { return (byte & 0x80) != 0; });
}

// Whether at least half of the characters beyond ASCII are valid UTF-8. A single byte C3 at the end of a field is
// ignored: it is the rest of an accented letter that was cut off.
bool isMostlyUtf8(const QByteArray& content) {
  static constexpr QChar replacement = QChar::ReplacementCharacter;
  const QString text = QString::fromUtf8(content);
  const auto validCount = std::ranges::count_if(
      text, [](QChar character) { return character.unicode() > 0x7f && character != replacement; });
  qsizetype invalidCount = text.count(replacement);
  for (const char* const ignoredBytes : {"\xEF\xBF\xBD", "\xC3;", "\xC3 ", "\xC3\n"})
    invalidCount -= content.count(ignoredBytes);
  return validCount >= invalidCount;
}

// Decodes one line of a list. If `isUtf8File`, the line is decoded as UTF-8, even if a letter in it is damaged.
// Otherwise the line itself shows whether it is UTF-8 or ANSI, because a list may be put together from files in
// different encodings.
QString decode(QByteArrayView line, bool isUtf8File) {
  const QString text = QString::fromUtf8(line);
  return isUtf8File || (line.isValidUtf8() && platform::fitsAnsi(text)) ? text : platform::fromAnsi(line);
}

bool isBlank(QStringView text) {
  return std::ranges::all_of(text, [](QChar character) { return character == u' '; });
}

// False for a row of empty cells. A spreadsheet may save such rows below the last article.
bool hasFilledCells(QStringView line) {
  return std::ranges::any_of(line, [](QChar character) { return !QStringView(u" ;").contains(character); });
}

// Whether the line is a heading, which only names the columns. A line with digits is an article, unless the digits are
// part of a column's name, such as "Prezzo 1".
bool isHeading(const QString& line) {
  const auto isDigit = [](QChar character) { return character.isDigit(); };
  const auto isLetter = [](QChar character) { return character.isLetter(); };
  const QStringList cells = line.split(u';');
  for (qsizetype column = 0; column < cells.size(); ++column) {
    const bool isColumnName = column > codeColumn && std::ranges::any_of(cells[column], isLetter);
    if (!isColumnName && std::ranges::any_of(cells[column], isDigit))
      return false;
  }
  return true;
}

// Whether Windows-1252 has the character. Control characters are refused, too: the line may have another encoding.
bool isPrintableAnsi(QChar character) {
  const char16_t code = character.unicode();
  return platform::fitsAnsi(QStringView(&character, 1)) && code >= u' ' && !(code >= 0x7f && code < 0xa0);
}

std::optional<int> parseCodeType(const QString& text) {
  try {
    const double number = platform::parseNumber(text);
    const bool isKnown =
        (number >= int(CodeType::Ean13) && number <= int(CodeType::Scales)) || number == int(CodeType::DataMatrix);
    return isKnown && number == int(number) ? std::optional(int(number)) : std::nullopt;
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

// Recognises a number such as "8,00E+12". Bar-code types that allow letters might accept it as a code.
bool hasExponent(const QString& code) {
  static const QRegularExpression exponentPattern(QStringLiteral("^\\d+([.,]\\d+)?E\\+\\d+$"));
  return code.contains(u"E+") && exponentPattern.match(trimBlanks(code)).hasMatch();
}

// Whether a spreadsheet may have damaged the code. Spreadsheets take codes for numbers: they round them, give them an
// exponent and drop leading zeros.
bool mayBeDamaged(const PluKey& key) {
  if (hasExponent(key.code))
    return true;
  const CodeType type = key.codeType();
  if (type == CodeType::Scales)  // these codes may have any length
    return std::ranges::any_of(key.code, [](QChar character) { return character < u'0' || character > u'9'; });
  const CodeFault fault =
      checkBarCode(key.code, type, common::Language::Italian);  // in Italian, all code types are allowed
  return fault == CodeFault::Character || (fault == CodeFault::Length && allowsOnlyDigits(type));
}

}  // namespace

std::vector<ArticleLine> readArticleLines(const QString& path) {
  constexpr QByteArrayView bom("\xEF\xBB\xBF");
  QByteArray content = platform::readFile(path);
  if (content.contains('\0'))  // UTF-16, or a workbook
    throw InvalidFile{notTextFile};
  const bool hasBom = content.startsWith(bom);
  if (hasBom)
    content.remove(0, bom.size());
  content.replace("\r\n", "\n").replace('\r', '\n');
  const bool isUtf8 = hasBom || isAscii(content) || isMostlyUtf8(content + '\n');
  std::vector<ArticleLine> lines;
  int number = 0;
  lines.reserve(content.count('\n') + 1);
  for (qsizetype start = 0, end = 0; end >= 0; start = end + 1) {
    end = content.indexOf('\n', start);
    const QByteArrayView line = QByteArrayView(content).sliced(start, (end < 0 ? content.size() : end) - start);
    ++number;
    if (QString text = decode(line, isUtf8); hasFilledCells(text))
      lines.push_back({number, std::move(text)});
  }
  if (!lines.empty() && !content.contains(';'))
    throw InvalidFile{notTextFile};
  if (!lines.empty() && isHeading(lines.front().text))
    lines.erase(lines.begin());
  if (lines.empty())
    throw InvalidFile{fileEmpty};
  return lines;
}

bool hasNonZeroContent(QStringView text) {
  return std::ranges::any_of(text, [](QChar character) { return !QStringView(u" 0,.").contains(character); });
}

PluKey normalized(PluKey key) {
  key.code = withoutTrailingBlanks(trimmedCode({key.code, key.codeType()}));
  return key;
}

LineReader::LineReader(const Session& session, Target target)
    : session_(session), target_(std::move(target)), decimals_(amountDecimals(session, barCodePlu, target_.format)) {}

std::optional<Plu> LineReader::read(const ArticleLine& line) {
  Plu plu;
  std::set<int> unsupportedFields;
  if (const std::optional<Fault> fault = parse(line.text, plu, unsupportedFields)) {
    constexpr qsizetype maxValueLength = 24;
    refusals_ += session_.texts[fault->reason] + platform::withLeadingBlank(line.number) +
                 (fault->value.isEmpty() ? QString() : " : " + fault->value.left(maxValueLength));
    return {};
  }
  if (QString& description = plu.texts[pluField::description]; description.size() > target_.descriptionLength) {
    description = withoutTrailingBlanks(description.left(target_.descriptionLength));
    shortenedPlu_.add(plu.key.code);
  }
  if (!unsupportedFields.empty())
    pluWithLostFields_.add(plu.key.code);
  unsupportedFields_.merge(unsupportedFields);
  hasValidLine_ = true;
  if (const QString key = plu.key.type + ' ' + plu.key.code; keys_.contains(key))
    duplicates_.add(session_.texts[linePrefix] + platform::withLeadingBlank(line.number) + session_.texts[colon] +
                    plu.key.code);
  else
    keys_ += key;
  if (hasWrongCheckDigit({plu.key.code, plu.key.codeType()}))
    wrongCheckDigits_.add(plu.key.code);
  return plu;
}

void LineReader::throwIfAllRefused() const {
  if (!hasValidLine_)
    throw InvalidFile{noValidLine, refusals_};
}

QStringList LineReader::warnings() const {
  QStringList lines;
  if (!shortenedPlu_.isEmpty())
    lines += session_.texts[descriptionsShortened] + shortenedPlu_.summary();
  if (!unsupportedFields_.empty()) {
    QStringList captions;
    for (const int fieldIndex : unsupportedFields_)
      captions += captionText(session_.texts, barCodePlu.fields[fieldIndex].caption).trimmed();
    lines << ' ' + session_.texts[words::doesNotFit]
          << "  " + captions.join(", ") + " :" + pluWithLostFields_.summary(" PLU");
  }
  if (!duplicates_.isEmpty())
    lines += session_.texts[codesRepeated] + duplicates_.summary();
  if (!wrongCheckDigits_.isEmpty())
    lines += session_.texts[checkDigitsWrong] + wrongCheckDigits_.summary();
  return lines;
}

std::optional<LineReader::Fault> LineReader::parse(const QString& line, Plu& plu,
                                                   std::set<int>& unsupportedFields) const {
  if (line.count(u';') >= common::Fields::Count)
    return Fault{tooManyFields};
  const common::RecordSplit split = common::splitRecord(line, common::FirstField::Text);
  if (!split.hasSeparator)
    return Fault{noSeparator};
  for (int column = 0; column <= split.lastIndex; ++column)
    if (QStringView(split.fields[column]).trimmed().startsWith(u'"'))
      return Fault{quotesNotAllowed, split.fields[column]};
  if (split.hasBlankSecondField())
    return Fault{noCode};
  const std::optional<int> type = parseCodeType(split.fields[typeColumn]);
  if (!type)
    return Fault{wrongType};
  if (const auto* const character = std::ranges::find_if_not(line, isPrintableAnsi); character != line.end())
    return Fault{wrongCharacter,
                 character->isPrint() && *character != QChar::ReplacementCharacter ? *character : QString()};

  plu.key = normalized({QString::number(*type), split.fields[codeColumn]});
  if (std::optional<Fault> fault = codeFault(plu.key))
    return fault;
  plu.texts.resize(std::ssize(barCodePlu.fields));
  for (int fieldIndex = 0; fieldIndex < std::ssize(columnTypes); ++fieldIndex) {
    const QString& cell = split.fields[firstFieldColumn + fieldIndex];
    if (columnTypes[fieldIndex] != ColumnType::None && !hasField(target_.format, barCodePlu.fields[fieldIndex]) &&
        hasNonZeroContent(cell))
      unsupportedFields.insert(fieldIndex);
    if (columnTypes[fieldIndex] == ColumnType::Text) {
      plu.texts[fieldIndex] = target_.indent == Indent::Kept ? withoutTrailingBlanks(cell) : trimBlanks(cell);
    } else if (columnTypes[fieldIndex] != ColumnType::None && !isBlank(cell) && target_.accepts(fieldIndex)) {
      plu.texts[fieldIndex] = trimBlanks(cell).replace(u'.', u',');
      if (const std::optional<Text> reason = numberFault(fieldIndex, plu.texts[fieldIndex]))
        return Fault{*reason, cell};
    }
  }
  return {};
}

std::optional<LineReader::Fault> LineReader::codeFault(const PluKey& key) const {
  if (mayBeDamaged(key))
    return Fault{wrongCode, key.code};
  if (storageFault({key.code, key.codeType()}) != CodeFault::None)
    return Fault{tooLong, key.code};
  return {};
}

std::optional<Text> LineReader::numberFault(int fieldIndex, const QString& value) const {
  const ColumnType columnType = columnTypes[fieldIndex];
  const Field& field = barCodePlu.fields[fieldIndex];
  if (isInvalidNumber(value, columnType == ColumnType::Integer ? NumberKind::Integer : NumberKind::Decimal))
    return columnType == ColumnType::Amount ? wrongAmount : wrongNumber;
  if (value.size() > field.location.width)
    return tooLong;
  if (columnType != ColumnType::Amount)
    return {};

  // Refuses an amount with too many decimals, such as "1.250", which may mean 1250. parse() has already replaced the
  // point by a comma.
  if (value.contains(u',') && hasTooManyDecimals(value, decimals_))
    return wrongAmount;
  const int maxDigits = target_.format.formatNumberAt(barCodePlu.formatTable.amountDigitsPosition);
  const bool mayBeTooLong = maxDigits > 0 && value.size() + decimals_ > maxDigits && hasField(target_.format, field);
  return mayBeTooLong && isTooLongWithDecimals(value, maxDigits, decimals_) ? std::optional(tooLong) : std::nullopt;
}

}  // namespace configurator
