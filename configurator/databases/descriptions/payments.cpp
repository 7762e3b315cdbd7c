#include "configurator/databases/descriptions/contents.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

constexpr int cashType = 1;          // the payment type whose records from 2 on are foreign currencies
constexpr int ticketType = 6;        // the payment type with a record for each ticket company
constexpr int basicCashRecords = 6;  // how many records for cash every register has
constexpr int maxCashRecords = 11;   // how many records for cash some registers have

InputState hiddenUnlessCurrency(const RecordContext& context) {
  constexpr std::array typesWithoutCurrencies{3, 4, 6, 7};
  const auto [type, number] = context.address;
  const bool hasCurrencies = context.isOnRegister()
                                 ? number <= basicCashRecords &&
                                       std::ranges::find(typesWithoutCurrencies, type) == typesWithoutCurrencies.end()
                                 : type == cashType;
  return hasCurrencies && number > 1 ? InputState::Enabled : InputState::Hidden;
}

InputState disabledIfDescriptionUnsupported(const RecordContext& context) {
  return maxDescriptionLength(context) == 0 ? InputState::DisabledWithCaption : InputState::Enabled;
}

bool mayBeRefused(Address address) {
  return address.type == cashType && address.number > basicCashRecords;
}

// Whether the file has the record, but the register does not use it. The VELMORA 240 uses only the first six records
// for cash, although its files have room for more.
bool isIgnoredByRegister(const RecordContext& context) {
  return !context.isOnRegister() && context.session.modelName == u"VELMORA 240" &&
         context.format.counts[cashType] == maxCashRecords && mayBeRefused(context.address);
}

// Whether the file has records for more currencies than the register. The file can be uploaded nevertheless, because
// the upload ignores refusals of the surplus records, see mayBeRefused(). So the record counts and some of the sizes
// are not compared.
bool registerHasFewerCurrencies(const Format& configurationFormat, const Format& registerFormat) {
  return configurationFormat.counts[cashType] == maxCashRecords &&
         registerFormat.counts[cashType] >= basicCashRecords && registerFormat.counts[cashType] < maxCashRecords;
}

void setLimits(Session& session, const Format& format) {
  session.limits.currencyCount = format.counts[cashType];
  if (!session.isOnPenDrive())  // a pen drive has this number in its file of tickets
    session.limits.ticketCompanyCount = format.counts[ticketType];
}

// The data file lists the lengths of the totals in another order than the register. This function converts a position
// in the file's list into the position in the register's list. The register has two sets of 49 lengths. In the file,
// lengths 23 and 24 of both sets come last. All positions count from 0: position 23 in the file is position 25 on the
// register.
int toRegisterIndex(int indexInFile) {
  constexpr int setSize = 49;
  constexpr int movedIndex = 23;
  constexpr int orderedCount = setSize - 2;
  if (indexInFile >= 2 * orderedCount)
    return (indexInFile - 2 * orderedCount) / 2 * setSize + movedIndex + indexInFile % 2;
  const int index = indexInFile % orderedCount;
  return indexInFile / orderedCount * setSize + index + (index < movedIndex ? 0 : 2);
}

void checkRounding(Check& check) {
  constexpr std::array allowedValues{0, 4, 5, 9};
  if (const std::optional<int> value = parseWholeNumber(check);
      value && std::ranges::find(allowedValues, *value) == allowedValues.end())
    check.refuse(reasons::outOfRange);
}

// Limits the total number of digits, but not how many of them are decimals: an exchange rate may need more decimals
// than an amount of money.
void checkExchangeRate(Check& check) {
  checkNumber(check, check.amountDigits());
}

int maxDecimals(const RecordContext&) {
  return 9;
}

constexpr Flag flags[] = {{{Text{251}}}, {{Text{252}}}, {{Text{253}}}, {{Text{254}}}};

constexpr Content name = description.with(&Content::inputState, disabledIfDescriptionUnsupported);
constexpr Content decimals{.check = checkWholeNumberInRange,
                           .maxNumber = maxDecimals,
                           .hint = {Text{707}, "%1"},
                           .inputState = hiddenUnlessCurrency};
constexpr Content rounding{.check = checkRounding, .hint = {Text{243}}, .inputState = hiddenUnlessCurrency};
constexpr Content exchangeRate{.check = checkExchangeRate, .inputState = hiddenUnlessCurrency};

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{249}}, 2, Always},  // 2 rounding
    {{Text{60}}, 3, Always},   // 3 description
    {{Text{248}}, 4, Always},  // 4 exchange rate
    {{Text{247}}, 5, Always},  // 5 change: payment type
    {{Text{246}}, 6, Always},  // 6 change: payment form
    {{Text{163}}, 7, Always},  // 7 flags
    {{Text{849}}, 8},          // 8 HALO
    {{Text{850}}, 9},          // 9 LALO
    {{Text{223}, " A"}, 10},   // 10 Info A
    {{Text{223}, " B"}, 11},   // 11 Info B
    {{Text{223}, " C"}, 12},   // 12 Info C
};

constexpr auto fields = allKeepingPadding({
    // caption          place  column  availability         content, partner, row
    {{Text{250}},       {30, 6},    3, alwaysOnRegister(1), decimals},
    {{Text{249}},       {36, 6},    4, alwaysOnRegister(2), rounding},
    {{Text{60}},        {0, 30},    2, alwaysOnRegister(3), name},
    {{Text{248}},       {42, 16},   5, alwaysOnRegister(4), exchangeRate},
    {{Text{247}},       {58, 4},    6, {},                  anyNumber, 0, Row::ReadOnly},  // change: payment type
    {{Text{246}},       {62, 4},    7, {},                  anyNumber, 0, Row::ReadOnly},  // change: payment form
    {{Text{163}},       {66, 8},   13, {7},                 flagWord(flags)},
    {{Text{153}},       {74, 12},   8, {},                  anyNumber, 0, Row::ReadOnly},  // HALO
    {{Text{154}},       {86, 12},   9, {9},                 anyNumber},                    // LALO
    {{Text{223}, "_A"}, {98, 16},  10, {10},                text},
    {{Text{223}, "_B"}, {114, 16}, 11, {11},                text},
    {{Text{223}, "_C"}, {130, 16}, 12, {12},                text},
});

constexpr TotalNumbers totals[] = {
    {amountCaption(Text{208}, ": "), 3, Always},
    {amountCaption(Text{145}, ": "), 3, UnlessFirstIsZero},
    {amountCaption(Text{969}, ": "), 3, UnlessFirstIsZero},
    {amountCaption(Text{991}), 3, UnlessFirstIsZero},
    {amountCaption(Text{992})},
    {amountCaption(Text{993}), 2, UnlessFirstIsZero},
    {amountCaption(Text{994}), 2, UnlessFirstIsZero},
    {amountCaption(Text{860}), 2, UnlessFirstIsZero},
    {amountCaption(Text{861}), 2, UnlessFirstIsZero},
    {amountCaption(Text{862})},
    {amountCaption(Text{863})},
    {amountCaption(Text{867}, "L : "), 2, UnlessFirstIsZero},
    {amountCaption(Text{995}), 3, UnlessFirstIsZero},
    {amountCaption(Text{867}, "A : "), 3, UnlessFirstIsZero},
    {amountCaption(Text{867}, "B : "), 2, UnlessFirstIsZero},
    {amountCaption(Text{867}, "C : "), 2, UnlessFirstIsZero},
    {amountCaption(Text{867}, "D : ")},
    {amountCaption(Text{867}, "E : ")},
    {amountCaption(Text{867}, "F : "), 3, UnlessFirstIsZero},
    {amountCaption(Text{867}, "G : "), 3, UnlessFirstIsZero},
    {amountCaption(Text{867}, "H : "), 3, UnlessFirstIsZero},
    {amountCaption(Text{867}, "I : "), 3, UnlessFirstIsZero},
};
// clang-format on

constexpr int rowOrder[] = {3, 4};  // decimals and rounding stand above the description
constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{988}}};
constexpr Caption typeNames[] = {{Text{730}}, {Text{731}}, {Text{732}}, {Text{733}},
                                 {Text{734}}, {Text{132}}, {Text{735}}, {Text{736}}};
constexpr int maxTypes = 20;

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1},
    {Comparison::Kind::Count, 1, 2, maxTypes, registerHasFewerCurrencies},
    {Comparison::Kind::FormatNumber, 4, 23, 1, registerHasFewerCurrencies},
    {Comparison::Kind::FormatNumber, 8, 26, 1, registerHasFewerCurrencies},
    {Comparison::Kind::FormatNumber, 7, 28, 1, registerHasFewerCurrencies},
};

constexpr ExchangeFiles exchangeFiles{.formatFile = "DBPaymentStruct.txt",
                                      .formatNumberCount = 12,
                                      .recordFile = "DBPaymentDesc.csv",
                                      .countsEmptyLines = true};

constexpr Caption abortText{Text{543}, "(PAY) :  %1\n%2    "};

constexpr int recordLength = 220;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 49);

}  // namespace

constinit const Database payments{
    .dataFile = datafiles::payments,
    .editorId = Editor::Payments,
    .reportTexts = {.failureSuffix = "(Forme di Pagamento)",
                    .routines = {.module = "R_DBPagamenti",
                                 .probe = "INFOPAGEMENTIPERCLONING",
                                 .readFormat = "INFOPAGAMENTI",
                                 .check = "CONTROLLODATIPAY",
                                 .load = "LEGGIPAGAMENTOSUFILE",
                                 .save = "SCRIVIPAGAMENTISUFILE"},
                    .download = {"TRANSFERDAECR_PAY", {"     %1", Text{693}, " %2"}, abortText, {}, " -  "},
                    .upload = {"TRANSFERDAFILE_PAY", {"     %1", Text{692}, " %2"}, abortText, {}, ", "},
                    .unformatted = {.line = {" ", Text{762}, " (Forme di Pagamento)"}}},
    .protocol = {.number = 33,
                 .transport = Protocol::Transport::DatabaseControl,
                 .informationLayout = {{.formatNumberCount = 12, .totalsOffset = 14}},
                 .mayBeRefused = mayBeRefused},
    .fileLayout = {.recordLength = recordLength,
                   .countWidth = DataFileLayout::BinaryCounts,
                   .toRegisterIndex = toRegisterIndex},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.heading = {Text{989}}, .unnamedType = {"     ."}},
                    .numbers = numbers,
                    .amountDigitsPosition = 4,
                    .totals = sets,
                    .countCaptions = counts,
                    .typeNames = typeNames,
                    .maxTypes = maxTypes,
                    .comparisons = comparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", Text{118}, " -", Text{541}},
                            .titleOnFile = {Text{996}},
                            .recordMenu = {"Gestione Forme di pagamento"},
                            .formatMenu = infoMenu,
                            .type = {Text{244}},
                            .legend = {Text{118}},
                            .legendHint = {Text{242}},
                            .record = {Text{245}},
                            .row = {Text{245}, "  %1"}},
               .messages = {.notFormatted = notFormatted,
                            .noFile = {Text{729}, " Forme di Pagamento !!     "},
                            .notRead = plainError},
               .errorNames = {"DBPagamenti", "Command1_Click", " Save Dati (Command1_Click) : "},
               .rowOrder = rowOrder,
               .isLocked = isIgnoredByRegister},
};

}  // namespace configurator
