#include "configurator/databases/descriptions/departments.h"

#include "configurator/databases/descriptions/sales.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

// Returns how many VAT rates are reserved for the register: the last one on a pen drive, none elsewhere. The editor's
// hint does not offer a reserved rate, but the check accepts it, because a department may have it already.
int reservedRateCount(const RecordContext& context) {
  return context.session.isOnPenDrive() ? 1 : 0;
}

// vatRateCount is 0 if there is no VAT database, so the difference can be negative.
int maxVatRateNumber(const RecordContext& context) {
  return std::max(0, context.session.limits.sizes.vatRateCount - reservedRateCount(context));
}

int maxGroup(const RecordContext& context) {
  return context.session.limits.sizes.merchandiseGroupCount;
}

// Goods need a VAT rate only if the program's language is Italian.
void checkVatRateOfGoods(Check& check) {
  const bool isItalian = check.context.session.language == common::Language::Italian;
  if (isItalian || check.entry.newValue != u" ")
    checkLink(check, isItalian ? 1 : 0, reservedRateCount(check.context));
}

void checkVatRateOfServices(Check& check) {
  checkLink(check, 1, reservedRateCount(check.context));
}

void checkGroup(Check& check) {
  if (check.entry.newValue == u" ")
    return check.refuse(reasons::badCharacter);
  checkWholeNumberInRange(check);
}

constexpr Availability goodsRate{5};
constexpr Availability servicesRate{6};

// Whether the editor shows only one VAT rate, because the register has no separate rate for services. The VELMORA 120
// always shows two rates, one for goods and one for services.
bool showsOneVatRate(const RecordContext& context) {
  return context.format.formatNumberAt(goodsRate.positionInFormat) != 0 &&
         context.format.formatNumberAt(servicesRate.positionInFormat) == 0 &&
         context.session.modelName != u"VELMORA 120";
}

Caption goodsVatCaption(const RecordContext& context) {
  constexpr Caption singleRate{Text{746}};
  return showsOneVatRate(context) ? singleRate : Caption();
}

Caption servicesVatCaption(const RecordContext& context) {
  return showsOneVatRate(context) ? Caption{"--------"} : Caption();
}

void setLimits(Session& session, const Format& format) {
  session.limits.sizes.departmentCount = format.counts[0];
}

constexpr Flag flags[] = {{{Text{143}}}, {{Text{144}}}, {{Text{145}}}, {{Text{146}}}, {{Text{147}}}, {{Text{148}}}};

constexpr Content name =
    salesDescription.withCapitalsIf({.fromEditor = mayPrintOnlyCapitals, .fromFile = printsOnlyCapitals})
        .with(&Content::inputState, hiddenIfDescriptionUnsupported);
constexpr Content goodsVat{.check = checkVatRateOfGoods,
                           .clearedText = "0",
                           .maxNumber = maxVatRateNumber,
                           .hint = maxHint,
                           .caption = goodsVatCaption};
constexpr Content servicesVat{
    .check = checkVatRateOfServices, .maxNumber = maxVatRateNumber, .hint = maxHint, .caption = servicesVatCaption};
constexpr Content group{.check = checkGroup, .maxNumber = maxGroup, .hint = maxHint};
constexpr Content stockWithPadding = stock.with(&Content::coding, keepingPadding);

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{697}}, 3, Always},  // 2 length of the description
    {{Text{846}}, 2, Always},  // 3 prices
    {{Text{847}}, 4, Always},  // 4 digits of an amount
    {{Text{152}}, 5, Always},  // 5 VAT of goods
    {{Text{848}}, 6, Always},  // 6 VAT of services
    {{Text{155}}, 7, Always},  // 7 merchandise group
    {{Text{163}}, 8, Always},  // 8 flags
    {{Text{849}}, 9},          // 9 HALO
    {{Text{850}}, 10},         // 10 LALO
    {{Text{156}}, 11},         // 11 promotion type
    {{Text{157}}, 12},         // 12 promotion number
    {{Text{158}}, 13},         // 13 recycling fee
    {{Text{159}}, 15},         // 14 discount type
    {{Text{160}}, 16},         // 15 discount number
    {{Text{851}}, 17},         // 16 mark-up type
    {{Text{852}}, 18},         // 17 mark-up number
    {{"Stock"}, 14},           // 18
};

constexpr Location inSide(int sideFileOffset, int width) { return {sideFileOffset, width, Location::File::Side}; }

constexpr Field fields[] = {
    // caption         place       column  availability         content, partner, row, sent
    {{Text{60}},       {0, 30},         2, alwaysOnRegister(2), name},
    {{Text{150}, "1"}, {30, 16},        3, price(1),            amount, 0, Row::EditableInViewOnly},
    {{Text{150}, "2"}, {46, 16},        4, price(2),            amount, 0, Row::EditableInViewOnly},
    {{Text{150}, "3"}, {62, 16},        5, price(3),            amount, 0, Row::EditableInViewOnly},
    {{Text{150}, "4"}, {78, 16},        6, price(4),            amount, 0, Row::EditableInViewOnly},
    {{Text{152}},      {102, 3},        7, goodsRate,           goodsVat},
    {{Text{151}},      {105, 3},        8, servicesRate,        servicesVat},
    {{Text{155}},      {108, 3},        9, {7},                 group},
    {{Text{163}},      {94, 8},        19, {8},                 flagWord(flags), 0, Row::EditableInViewOnly},
    {{Text{153}},      {111, 12},      10, {9},                 amount},            // HALO
    {{Text{154}},      {123, 12},      11, {10},                lowestAmount, -1},  // LALO
    {{Text{156}},      {135, 16},      12, {11},                promotionType, +1},
    {{Text{157}},      {151, 16},      13, {12},                promotionNumber, -1},
    {{Text{158}},      {167, 16},      14, {13},                amount},            // recycling fee
    {{Text{1109}},     inSide(0, 12),  20, width(18, 14),       stockWithPadding},
    {{Text{159}},      {183, 2},       15, width(14, 2),        discountType,   +1, Row::Hidden, Sent::UnlessZero},
    {{Text{160}},      {185, 2},       16, width(15, 2),        numberInType,   -1, Row::Hidden, Sent::UnlessZero},
    {{Text{161}},      {187, 2},       17, width(16, 2),        markUpType,     +1, Row::Hidden, Sent::UnlessZero},
    {{Text{162}},      {189, 2},       18, width(17, 2),        numberInType,   -1, Row::Hidden, Sent::UnlessZero},
};

constexpr TotalNumbers ownTotals[] = {
    {amountCaption(Text{865}), 2},
    {amountCaption(Text{866}), 2},
    {amountCaption(Text{867}, "A  : "), 2},
    {amountCaption(Text{867}, "B  : "), 2},
    {amountCaption(Text{867}, "C  : "), 2},
    {amountCaption(Text{867}, "D  : "), 2},
    {amountCaption(Text{867}, "E  : "), 2},
    {amountCaption(Text{867}, "F  : "), 2},
    {amountCaption(Text{867}, "G  : "), 2},
    {amountCaption(Text{179}, " A  : ")},
    {amountCaption(Text{179}, " B  : ")},
    {amountCaption(Text{179}, " C  : ")},
    {amountCaption(Text{179}, " D  : ")},
};
// clang-format on

constexpr auto totals = joined(salesTotals, ownTotals);
constexpr auto sets = bothSets(totals, Text{853});
constexpr Caption counts[] = {{Text{845}}};

constexpr ExchangeFiles exchangeFiles{
    .formatFile = "DbDepartmentStruct.txt", .formatNumberCount = 14, .recordFile = "DbDepartmentDesc.csv"};

constexpr Caption abortText{Text{543}, "(REP) :  %1"};

constexpr int recordLength = 200;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 46);
static_assert(fields[departmentField::vatLinks[0]].content.check == checkVatRateOfGoods &&
              fields[departmentField::vatLinks[1]].content.check == checkVatRateOfServices);

}  // namespace

constinit const Database departments{
    .dataFile = datafiles::departments,
    .editorId = Editor::Departments,
    .reportTexts = {.failureSuffix = "(REP) ",
                    .routines = {.module = "R_DBReparti",
                                 .probe = "INFOREPARTIPERCLONING",
                                 .readFormat = "INFOREPARTI",
                                 .check = "CONTROLLODATIREP",
                                 .load = "LEGGIREPARTIDAFILE",
                                 .save = "SCRIVIREPARTISUFILE"},
                    .download = {"TRANSFDAECR_REP", {"    %1", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFDAFILE_REP", {"    %1", Text{692}, " %2"}, abortText},
                    .unformatted = {.line = {" ", Text{762}, " (REP)"}}},
    .protocol = {.number = 32,
                 .transport = Protocol::Transport::Commands,
                 .hasProbe = true,
                 .informationLayout = {{.formatNumberCount = 13, .totalsOffset = 16, .needsAllNumbers = true}},
                 .maxAttempts = 2},
    .fileLayout = {.recordLength = recordLength, .countWidth = 3, .spareByteCount = 3},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.heading = {Text{696}}},
                    .numbers = numbers,
                    .amountDigitsPosition = 4,
                    .decimals = decimalsInFormat,
                    .totals = sets,
                    .countCaptions = counts,
                    .comparisons = salesComparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", inCapitals(Text{45}), " - ", Text{541}},
                            .titleOnFile = {"DataBase ", inCapitals(Text{45}), "-  ", inCapitals(Text{27})},
                            .record = {Text{166}},
                            .recordHint = {Text{164}},
                            .row = {Text{344}, " %1"},
                            .sendHint = {Text{142}},
                            .faults = Text{138}},
               .messages = {.notFormatted = notFormatted,
                            .empty = emptyAndClosing,
                            .noFile = {Text{729}, inCapitals(Text{45}), " !!     "},
                            .notRead =
                                explained("Errore in fase di lettura (REPARTI)= %1", chooseRecordAgain, Icon::Critical),
                            .unsaved = {Text{840}, "%1", Text{841}, "\n", Text{842}}},
               .errorNames = {"DBReparti", "Command3_Click", " Save Dati (Command3_Click) : "},
               .probeOptions = {.toleratesRefusal = true},
               .trimsValues = true},
};

}  // namespace configurator
