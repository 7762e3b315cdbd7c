#include "configurator/databases/descriptions/contents.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

int maxCompany(const RecordContext& context) {
  constexpr int defaultCount = 20;
  const int companyCount = context.session.limits.ticketCompanyCount;
  return companyCount == 0 ? defaultCount : companyCount;
}

// Called if a ticket's company or value is 0, although a ticket needs both. check.entry is the field that is 0,
// check.partner the other one. If the user has typed the 0 (isZeroTyped), both become 0, and the ticket is out of use.
// If the 0 was there before and he has filled only the other field, check.entry is reported as missing.
void checkIncompleteTicket(Check& check, bool isZeroTyped) {
  const Entry& partner = check.partner;
  if (isZeroTyped || amountIn(partner.newValue.isEmpty() ? partner.oldValue : partner.newValue) == 0) {
    for (Entry* const entry : {&check.entry, &check.partner})
      if (isZeroTyped || !entry->oldValue.isEmpty())
        entry->newValue = "0";
  } else if (hasNewPartnerValue(check)) {
    check.refuse(valueMissing);
  }
}

void checkCompany(Check& check) {
  const bool isTyped = !check.entry.newValue.isEmpty();
  check.defaultToOldValue();
  checkWholeNumberInRange(check);
  if (check.isValid() && check.entry.newValue == u"0")
    checkIncompleteTicket(check, isTyped);
}

void checkValue(Check& check) {
  const bool isTyped = !check.entry.newValue.isEmpty();
  checkAmount(check);
  check.defaultToOldValue();
  if (isTyped ? check.entry.newValue == u"0" : amountIn(check.entry.oldValue) == 0)
    checkIncompleteTicket(check, isTyped);
}

// Returns the number of tickets. A pen drive has only the number of companies and how many denominations each company
// has.
int penDriveTicketCount(const common::Fields& counts) {
  return platform::roundToInt16(counts.leadingNumber(0) * counts.leadingNumber(1));
}

constexpr Capitals capitals{.fromEditor = printsOnlyCapitals};
constexpr Content company{.check = checkCompany, .maxNumber = maxCompany, .hint = {Text{536}, " %1"}};
constexpr Content value{.check = checkValue};
constexpr Content info = text.withCapitalsIf(capitals);

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{60}}, 2, Always},   // 2 length of the description
    {{Text{403}}, 3, Always},  // 3 company
    {{Text{404}}, 4, Always},  // 4 digits of the value
    {{Text{163}}, 5, Always},  // 5 flags
    {{Text{223}, " A"}, 6},    // 6 to 9 Info A to D
    {{Text{223}, " B"}, 7},
    {{Text{223}, " C"}, 8},
    {{Text{223}, " D"}, 9},
};

constexpr auto fields = allKeepingPadding({
    // caption          place  column availability         content, partner
    {{Text{149}},       {0, 30},   2, {2},                 description.withCapitalsIf(capitals)},
    {{Text{403}},       {30, 16},  3, alwaysOnRegister(3), company, +1},
    {{Text{404}},       {46, 16},  4, alwaysOnRegister(4), value, -1},
    {{Text{163}},       {62, 8},   9, {5},                 flagWord()},
    {{Text{223}, "_A"}, {70, 30},  5, {6},                 info.withClearedText("0")},
    {{Text{223}, "_B"}, {100, 16}, 6, {7},                 info.withClearedText("0")},
    {{Text{223}, "_C"}, {116, 16}, 7, {8},                 info.withClearedText("0")},
    {{Text{223}, "_D"}, {132, 16}, 8, {9},                 info},
});

constexpr TotalNumbers totals[] = {
    {amountCaption(Text{208}, " : "), 2, Always},
    {amountCaption(Text{958}), 2},
    {amountCaption(Text{453}, " : "), 2},
    {amountCaption(Text{864}), 2},
    {amountCaption(Text{993}), 2},
    {amountCaption(Text{994}), 2},
    {amountCaption(Text{860}), 2},
    {amountCaption(Text{861}), 2},
    {amountCaption(Text{995}), 2},
    {amountCaption(Text{867}, "A : "), 2},
    {amountCaption(Text{867}, "B : "), 2},
    {amountCaption(Text{867}, "C : "), 2},
    {amountCaption(Text{867}, "D : "), 2},
    {amountCaption(Text{867}, "E : ")},
    {amountCaption(Text{867}, "F : ")},
};
// clang-format on

constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{695}, Text{132}}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1},
    {Comparison::Kind::FormatNumber, 4, 2},
};

constexpr ExchangeFiles exchangeFiles{.formatFile = "DbTicketsStruct.txt",
                                      .formatNumberCount = 9,
                                      .recordCount = penDriveTicketCount,
                                      .recordFile = "DbTicketsDesc.csv",
                                      .countsEmptyLines = true};

constexpr int recordLength = 180;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 28);

}  // namespace

constinit const Database tickets{
    .dataFile = datafiles::tickets,
    .editorId = Editor::Tickets,
    .reportTexts = {.failureSuffix = "(TIK) !",
                    .routines = {.module = "R_DBTickets",
                                 .probe = "INFOTICKETSPERCLONING",
                                 .readFormat = "INFOTICKETS",
                                 .check = "CONTROLLODATITIK",
                                 .load = "LEGGITICKETSDAFILE",
                                 .save = "SCRIVITICKETSSUFILE"},
                    .download = {"TRANSFERDAECR_TIK", {"    %1", Text{693}, " %2"}, {Text{543}, "(TIK) :  %1"}},
                    .upload = {"TRANSFERDAFILE_TIK", {"    %1", Text{692}, ", %2"}, {Text{543}, " (TIK) :  %1"}},
                    .unavailable = {.line = {" ", Text{953}, " (TIK) !"}},
                    .unformatted = {.line = {" ", Text{762}, " (TIK) !"}}},
    .protocol = {.number = 41, .transport = Protocol::Transport::Commands, .hasProbe = true, .readSuffix = "0"},
    .fileLayout = {.recordLength = recordLength, .countWidth = DataFileLayout::BinaryCounts, .spareByteCount = 2},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.numbers = numbers,
                    .amountDigitsPosition = 4,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .comparisons = comparisons},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", Text{132}, " -", Text{541}},
                            .titleOnFile = {"DataBase ", Text{132}, "  -  ", Text{27}},
                            .recordMenu = {"Gestione Tickets"},
                            .record = {Text{132}},
                            .row = {Text{132}, "  %1"}},
               .messages = {.notFormatted = neverFormatted,
                            .noFile = {Text{729}, "Tickets !!     "},
                            .notRead = plainNotRead},
               .errorNames = {"DbTickets", "Command1_Click", ""}},
};

}  // namespace configurator
