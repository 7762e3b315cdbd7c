#include "configurator/databases/descriptions/barcodeplu.h"

#include "configurator/core/rules.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace contents;

constexpr auto descriptionMissing = Text{894};

// The user may scan the next code while the box of the name still has the focus.
bool isScannedCode(const QString& name) {
  constexpr int minCodeLength = 8;
  const QString digits = platform::trimBlanks(name);
  return digits.size() >= minCodeLength && !isInvalidNumber(digits, NumberKind::Integer);
}

void checkName(Check& check) {
  if (check.context.isNew && platform::trimBlanks(check.entry.newValue).isEmpty())
    return check.refuse(descriptionMissing);
  checkSalesDescription(check);
  if (hasForbiddenWord(check))
    check.entry.fault = "Scritta TOTALE.";
  if (check.context.isOnRegister() && isScannedCode(check.entry.newValue))
    check.refuse(priceOrCode);
}

// Returns the highest department that a PLU may have, or 0 if this number is not known. For a PLU in a configuration
// or on a pen drive, a default is returned instead of 0.
int maxDepartment(const RecordContext& context) {
  constexpr int defaultCount = 50;
  const int departmentCount = context.session.limits.sizes.departmentCount;
  return departmentCount == 0 && !context.isOnRegister() ? defaultCount : departmentCount;
}

// Returns how many decimals an amount has. In a file of PLUs, 0 can also mean that the file is too old to have this
// number. So if the file says 0, the file of the departments decides.
int pluAmountDecimals(const Session& session, const Format& format) {
  constexpr int defaultDecimals = 2;
  const int decimals = decimalsInFormat(session, format);
  if (decimals != 0 || !format.isForFiles)
    return decimals;
  return hasFormatFile(session, departments) ? formatFromFile(session, departments).formatNumberAt(1) : defaultDecimals;
}

Format parsePluHeader(const platform::Record& header) {
  using namespace pluHeader;
  Format format = emptyFormat(barCodePlu);
  format.isForFiles = true;
  format.name = platform::trimBlanks(header.paddedText(formatName.offset, formatName.width));
  format.counts = {platform::roundToInt32(platform::parseNumber(header.paddedText(pluCount.offset, pluCount.width)))};
  for (int index = 0; int& number : format.formatNumbers)
    number = header.word(offsetOfFormatNumber(index++));
  return format;
}

constexpr Flag flags[] = {{{Text{148}}}};

constexpr Content name =
    description.with(&Content::check, checkName).withCapitalsIf({printsOnlyCapitals, printsOnlyCapitals});
constexpr Content listPrice = amount.withClearedText("0");
constexpr Content department{
    .check = checkRequiredLink, .clearedText = "0", .maxNumber = maxDepartment, .hint = maxHint};
constexpr Location inSide{0, 12, Location::File::Side};

constexpr auto numbers = numbersInPluFormat(Text{203});

// clang-format off
// The gap between the description and the prices holds the PLU's code and type, and the last byte of the record marks a
// deleted PLU. PluGrid shows code and type before the description, so its column numbers are two higher than these.
constexpr Field fields[] = {
    // caption          place   column  availability         content, partner, row, sent
    {{Text{60}},        {0, 24},     2, alwaysOnRegister(2), name},
    {{Text{176}, " 1"}, {66, 16},    3, price(1),            listPrice,       0, Row::EditableInViewOnly},
    {{Text{176}, " 2"}, {82, 16},    4, price(2),            listPrice,       0, Row::EditableInViewOnly},
    {{Text{176}, " 3"}, {98, 16},    5, price(3),            listPrice,       0, Row::EditableInViewOnly},
    {{Text{176}, " 4"}, {114, 16},   6, price(4),            listPrice,       0, Row::EditableInViewOnly},
    {{Text{61}},        {144, 3},    7, {7},                 department},
    {{Text{177}},       {138, 3},    8, {5},                 anyNumber.withClearedText("0")},   // logo
    {{Text{157}},       {141, 3},    9, {6},                 promotionNumber, +4},
    {{Text{163}},       {130, 8},   18, {8},                 flagWord(flags), 0, Row::EditableInViewOnly},
    {{Text{153}},       {147, 12},  10, {9},                 amount},                           // HALO
    {{Text{154}},       {159, 12},  11, {10},                lowestAmount,   -1},              // LALO
    {{Text{156}},       {171, 16},  12, {11},                promotionType,  -4},
    {{Text{158}},       {187, 16},  13, {12},                amount},                           // recycling fee
    {{Text{1109}},      inSide,     19, width(17, 10),       stock},
    {{Text{159}},       {203, 1},   14, width(13, 2),        discountType,   +1, Row::EditableInViewOnly, Sent::UnlessZero},
    {{Text{160}},       {204, 2},   15, width(14, 2),        numberInType,   -1, Row::EditableInViewOnly, Sent::UnlessZero},
    {{Text{161}},       {206, 1},   16, width(15, 2),        markUpType,     +1, Row::EditableInViewOnly, Sent::UnlessZero},
    {{Text{162}},       {207, 2},   17, width(16, 2),        numberInType,   -1, Row::EditableInViewOnly, Sent::UnlessZero},
};

constexpr Comparison mustNotExceedRegister(int positionInFormat, ResultCode result) {
  return {Comparison::Kind::FormatNumber, positionInFormat, result};
}
constexpr Comparison mustEqualRegister(int positionInFormat, ResultCode result) {
  return {Comparison::Kind::FormatNumber, positionInFormat, result, 1, nullptr, Comparison::Mismatch::Different};
}

constexpr Comparison comparisons[] = {
    mustEqualRegister(8, 4),       // flags
    mustNotExceedRegister(9, 5),   // HALO
    mustNotExceedRegister(10, 6),  // LALO
    mustNotExceedRegister(4, 7),   // digits of an amount
    mustNotExceedRegister(3, 8),   // prices
    mustEqualRegister(5, 9),       // logo
    mustEqualRegister(6, 10),      // promotion number
    mustEqualRegister(7, 11),      // department
    mustEqualRegister(11, 12),     // promotion type
    mustEqualRegister(12, 13),     // recycling fee
    mustNotExceedRegister(1, 14),  // decimals
};
// clang-format on

constexpr int rowOrder[] = {2, 3, 4, 5, 6, 7, 8, 12, 9, 10, 11, 13, 19};
constexpr Caption counts[] = {{Text{1108}}};
constexpr ExchangeFiles exchangeFiles{
    .formatFile = "DbPluStruct.txt", .formatNumberCount = 13, .hasCounts = false, .recordFile = "DbPluDesc.csv"};

static_assert(std::size(fields) == pluField::count, "barcodeplu.h counts the fields");
static_assert(fields[pluField::flags].hasFlags() && fields[pluField::stock].location.file == Location::File::Side);

}  // namespace

constinit const Database barCodePlu{
    .dataFile = datafiles::barCodePlu,
    .editorId = Editor::BarCodePlu,
    .reportTexts = {.failureSuffix = "(PEX)",
                    .routines = {.module = "R_PLUBCR",
                                 .probe = "INFOPLUBCRPERCLONING",
                                 .readFormat = "INFOPLUBCR",
                                 .check = "CONTROLLODATIPLUBCR",
                                 .load = "LEGGIPLUBCRDAFILE",
                                 .save = "SCRIVIPLUBCRSUFILE",
                                 .suffix = "PLUBCR"},
                    .download = {.routine = "TRANSFDAECR_PLUBCR"},
                    .upload = {.routine = "TRANSFDAFILE_PLUBCR"}},
    .protocol = {.number = 31,
                 .transport = Protocol::Transport::Commands,
                 .informationLayout = {{.formatNumberCount = 12, .totalsOffset = 14, .needsAllNumbers = true}}},
    .fileLayout = {.recordLength = pluRecordLength,
                   .countWidth = pluHeader::pluCount.width,
                   .parseHeader = parsePluHeader},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.heading = {Text{696}}},
                    .numbers = numbers,
                    .amountDigitsPosition = 4,
                    .decimals = pluAmountDecimals,
                    .totals = pluTotals,
                    .countCaptions = counts,
                    .comparisons = comparisons},
    .fields = fields,
    .editor = {.captions = {.title = {Text{48}},
                            .titleOnFile = {"DataBase ", Text{48}, "  -  ", inCapitals(Text{27})},
                            .record = {Text{194}},
                            .row = {Text{194}}},
               .messages = {.noFile = {Text{729}, " PLU BCR !!     "}, .notRead = {{Text{893}, "%1"}, Icon::Critical}},
               .errorNames = {"DBPluBCR", "Command1_Click", " di Save Dati PLU (Command1_Click) : "},
               .trimsValues = true,
               .rowOrder = rowOrder},
};

}  // namespace configurator
