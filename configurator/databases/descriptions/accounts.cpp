#include "configurator/databases/descriptions/accountstatepanel.h"
#include "configurator/databases/descriptions/contents.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

bool wantsTaxCodeInCapitals(const Session& session) {
  return printsOnlyCapitals(session) || session.language == common::Language::Italian;
}

// Checks the first line, which has the customer's name. check.partner is the price list: a new customer gets price list
// 1, unless the user types another one. If the record could not be downloaded, the customer may not be new.
void checkName(Check& check) {
  checkDescription(check);
  const Entry& name = check.entry;
  Entry& priceList = check.partner;
  const bool isNewCustomer =
      isBlankOrZero(name.oldValue) && !isBlankOrZero(name.newValue) && !check.context.downloadFailed;
  if (isNewCustomer && check.isPartnerInFormat() && priceList.newValue.isEmpty() && isBlankOrZero(priceList.oldValue))
    priceList.newValue = "1";
}

void checkCreditLimit(Check& check) {
  constexpr int digits = 8;  // up to 999999,99, whatever the format says
  checkNumberAndDecimals(check, digits);
}

template <int lowest, int highest>
void checkChoice(Check& check) {
  check.defaultToOldValue();
  if (const int choice = parseWholeNumber(check).value_or(0); choice < lowest || choice > highest)
    check.refuseWithRange(lowest, highest, reasons::outOfRange);
}

// Whether the editor refuses to change the account. A touch register does not let an account change while it has a
// credit or an unpaid amount.
bool isLockedOnRegister(const RecordContext& context) {
  return context.isOnRegister() && context.session.has(common::Touch) && hasNonZeroBalance(context.state);
}

// Disables the inputs if context.state is empty: the account's state could not be read, so it may have a credit or an
// unpaid amount. On a pen drive, also disables them if there is such an amount.
InputState disabledIfLocked(const RecordContext& context) {
  return context.state.isEmpty() || isLockedOnPenDrive(context) ? InputState::Disabled : InputState::Enabled;
}

constexpr Content accountContent(Content content, bool (*needsCapitals)(const Session&) = printsOnlyCapitals) {
  content.capitals.fromEditor = needsCapitals;
  content.coding = keepingPadding;
  content.inputState = disabledIfLocked;
  return content;
}

constexpr Flag flags[] = {{{Text{454}}}};

constexpr Content line = accountContent(description.withHint({Text{536}, " %1", Text{708}}));
constexpr Content firstLine = line.with(&Content::check, checkName);
constexpr Content lastLine = accountContent({.check = checkDescription, .isText = true});
constexpr Content taxCode = accountContent(text, wantsTaxCodeInCapitals);
constexpr Content creditLimit = accountContent({.check = checkCreditLimit, .hint = {Text{536}, " 999999.99 €"}});
constexpr Content priceList = accountContent({.check = checkChoice<1, 4>});
constexpr Content link = accountContent({.check = checkChoice<0, 2>});  // 0: no discount or promotion
constexpr Content info = accountContent(text);
constexpr Content stateValue{.coding = keepingPadding, .changesWithSales = true};
constexpr Content balance = stateValue.with(&Content::decimals, decimalsOfAmounts);

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},       //  1 decimals
    {{Text{897}, "1"}, 2, Always},  //  2 length of the lines
    {{Text{897}, "2"}, 3},          //  3 second line
    {{Text{898}}, 4},               //  4 tax code
    {{Text{700}, Text{443}}, 5},    //  5 digits of the credit limit
    {{Text{444}}, 6},               //  6 to 10 links
    {{Text{445}}, 7},
    {{Text{899}}, 8},
    {{Text{178}}, 9},
    {{Text{754}}, 10},
    {{Text{163}}, 11},              // 11 flags
    {{Text{897}, "3"}, 12},         // 12 third line
    {{Text{223}, "B"}, 13},         // 13 to 15 Info B to D
    {{Text{223}, "C"}, 14},
    {{Text{223}, "D"}, 15},
};

constexpr Field fields[] = {
    // caption          place   column availability         content, partner, row, sent
    {{Text{441}, "1"},  {0, 24},    2, alwaysOnRegister(2), firstLine, +4},
    {{Text{441}, "2"},  {24, 24},   3, {3},                 line},
    {{Text{442}},       {48, 16},   4, alwaysOnRegister(4), taxCode},
    {{Text{443}},       {64, 8},    5, alwaysOnRegister(5), creditLimit},
    {{Text{444}},       {72, 2},    6, {6},                 priceList},
    {{Text{445}},       {74, 2},    7, {7},                 link},
    {{Text{446}},       {76, 2},    8, {8},                 link},
    {{Text{156}},       {78, 2},    9, {9},                 link},
    {{Text{157}},       {80, 2},   10, {10},                link},
    {{Text{163}},       {82, 4},   15, {11},                accountContent(flagWord(flags))},
    {{Text{441}, "3"},  {86, 24},  11, {12},                lastLine},
    {{Text{223}, "_B"}, {110, 24}, 12, {13},                info},
    {{Text{223}, "_C"}, {134, 6},  13, {14},                info},
    {{Text{223}, "_D"}, {140, 6},  14, {15},                info, 0, Row::Hidden, Sent::FromFile},
};

constexpr Field state[] = {
    {{Text{447}}, {0, 14},  Field::NoColumn, {}, balance},     // credit
    {{Text{448}}, {14, 14}, Field::NoColumn, {}, stateValue},  // opened on
    {{Text{449}}, {28, 14}, Field::NoColumn, {}, stateValue},  // last used on
    {{Text{450}}, {42, 6},  Field::NoColumn, {}, stateValue},  // last fiscal receipt
    {{Text{451}}, {48, 6},  Field::NoColumn, {}, stateValue},  // last other receipt
    {{Text{452}}, {54, 14}, Field::NoColumn, {}, stateValue},  // last invoice
    {{Text{453}}, {68, 14}, Field::NoColumn, {}, balance},     // unpaid
    {{},          {82, 14}, Field::NoColumn, {}, stateValue, 0, Row::Hidden},
};

constexpr TotalNumbers totals[] = {
    {{Text{901}}, 2}, {{Text{902}}, 2}, {{Text{903}}, 2}, {{Text{904}}, 2}, {{Text{361}}, 2},
    {{Text{731}}, 2}, {{Text{905}}, 2}, {{Text{906}}, 2}, {{Text{132}}, 2}, {{Text{907}}, 2},
    {{Text{867}, "A"}, 2}, {{Text{867}, "B"}, 2}, {{Text{867}, "C"}, 2},
};

constexpr TotalNumbers stateNumbers[] = {
    {{Text{447}}}, {{Text{448}}}, {{Text{449}}}, {{Text{909}}}, {{Text{910}}}, {{Text{911}}}, {{Text{453}}},
    {{Text{179}, " C"}},
};
// clang-format on

constexpr TotalSet sets[] = {bothSets(totals)[0], bothSets(totals)[1], {{Text{900}}, stateNumbers}};
constexpr Caption counts[] = {{Text{695}, Text{186}}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1},
    {.kind = Comparison::Kind::FormatNumber,
     .index = 4,
     .result = 5,
     .count = 2,
     .mismatch = Comparison::Mismatch::Different},
};

constexpr ExchangeFiles exchangeFiles{.formatFile = "DbInternalClientAccountStruct.txt",
                                      .formatNumberCount = 12,
                                      .recordFile = "DbInternalClientAccountDesc.csv",
                                      .countsEmptyLines = true,
                                      .stateFile = "DbInternalClientAccountReg.csv",
                                      .firstStateField = 11};

constexpr int recordLength = 180;
static_assert(fieldsFillRecord(fields, recordLength) && fieldsFillRecord(state, recordLength) &&
              sets[0].lengthCount() == 26);

void writeBlanksBehindChecksum(platform::Record& preamble) {
  constexpr int blankCount = 40;
  preamble.setText(preamble.length() - blankCount, blankCount, u"");
}

}  // namespace

constinit const Database customerAccounts{
    .dataFile = datafiles::customerAccounts,
    .editorId = Editor::CustomerAccounts,
    .reportTexts = {.failureSuffix = "(CCI) ",
                    .routines = {.module = "R_DBContoClienti",
                                 .probe = "INFOCONTOCLIENTIPERCLONING",
                                 .readFormat = "INFOCONTOCLIENTI",
                                 .check = "CONTROLLODATICONTOCLIENTI",
                                 .load = "LEGGICLIENTISUFILE",
                                 .save = "SCRIVICLIENTISUFILE",
                                 .state = "LEGGICONTOCLIENTEDAGRID"},
                    .download = {"TRANSFDAECR_CCI", {}, {"    (CCI) ", Text{543}, " %1"}},
                    .upload = {"TRANSFDAFILE_CCI", {"   %1", Text{692}, " %2"}, {Text{543}, "(CCI) :  %1"}},
                    .unavailable = {.isListed = false},
                    .unformatted = {.boxText = notFormatted.text}},
    .protocol = {.number = 39, .transport = Protocol::Transport::Commands, .hasProbe = true, .readSuffix = "0"},
    .fileLayout = {.recordLength = recordLength,
                   .countWidth = DataFileLayout::BinaryCounts,
                   .spareByteCount = 2,
                   .fillPreamble = writeBlanksBehindChecksum},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.numbers = numbers,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .comparisons = comparisons},
    .fields = fields,
    .stateFields = state,
    .editor = {.captions = {.title = {"DataBase ", inCapitals(Text{121}), " - ", Text{541}},
                            .titleOnFile = {"DataBase ", inCapitals(Text{121}), Text{86}},
                            .recordMenu = {"Gestione Conto Clienti"},
                            .record = {Text{121}},
                            .row = {inCapitals(Text{121}), " %1"}},
               .messages = {.notFormatted = notFormatted,
                            .noFile = {Text{729}, Text{121}},
                            .notRead = plainError,
                            .locked = {{"\n", Text{895}, "\n", Text{896}, "\n\n"},
                                       Icon::Critical,
                                       "Modifica Conto Cliente."}},
               .errorNames = {"DBContoClienti", "Command1_Click", " Save Dati (Command1_Click) : "},
               .probeOptions = {.totalSetCount = 2},
               .helpPage = "HelpCCI.txt",
               .isLocked = isLockedOnRegister,
               .makePanelButton = makeStatePanelButton},
};

}  // namespace configurator
