#include "configurator/databases/descriptions/contents.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace contents;
using enum Listed;

int highestCompany(const RecordView& record) {
  constexpr int whenUnknown = 20;
  const int companies = record.session.limits.ticketCompanies;
  return companies == 0 ? whenUnknown : companies;
}

// A ticket needs both a company and a value. check.entry is the field that is 0, check.partner is the other field. If
// the user has typed the 0 (isZeroTyped), the other field becomes 0 as well, and the ticket is out of use. If the 0
// was there before and he has typed a new value in the other field, the input is refused.
void checkIncompleteTicket(Check& check, bool isZeroTyped) {
  const Entry& other = check.partner;
  if (isZeroTyped || amountIn(other.typed.isEmpty() ? other.read : other.typed) == 0) {
    for (Entry* const entry : {&check.entry, &check.partner})
      if (isZeroTyped || !entry->read.isEmpty())
        entry->typed = "0";
  } else if (isPartnerChangedToNonZero(check)) {
    check.refuse(valueMissing);
  }
}

void checkCompany(Check& check) {
  const bool isNew = !check.entry.typed.isEmpty();
  check.defaultToOldValue();
  checkWholeNumberInRange(check);
  if (check.isRight() && check.entry.typed == u"0")
    checkIncompleteTicket(check, isNew);
}

void checkValue(Check& check) {
  const bool isNew = !check.entry.typed.isEmpty();
  checkAmount(check);
  check.defaultToOldValue();
  if (isNew ? check.entry.typed == u"0" : amountIn(check.entry.read) == 0)
    checkIncompleteTicket(check, isNew);
}

// Returns the number of tickets. A pen drive has only the number of companies and how many denominations each company
// has.
int ticketsOnPenDrive(const common::Fields& counts) {
  return platform::roundToInt16(counts.leadingNumber(0) * counts.leadingNumber(1));
}

constexpr Capitals capitals{.fromEditor = printsOnlyCapitals};
constexpr Content company{.check = checkCompany, .highest = highestCompany, .hint = {Text{536}, " %1"}};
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

constexpr auto sets = twice(totals);
constexpr Caption counts[] = {{Text{695}, Text{132}}};

constexpr Comparison comparisons[] = {
    {Comparison::What::Count, 0, 1},
    {Comparison::What::FormatNumber, 4, 2},
};

constexpr ExchangeSet penDrive{.structureFile = "DbTicketsStruct.txt",
                               .structureNumbers = 9,
                               .records = ticketsOnPenDrive,
                               .recordFile = "DbTicketsDesc.csv",
                               .emptyLines = true};

constexpr int recordLength = 180;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 28);

}  // namespace

constinit const Database tickets{
    .names = {.file = datafiles::tickets,
              .editor = Editor::Tickets,
              .inLog = "(TIK) !",
              .routines = {.module = "R_DBTickets",
                           .probe = "INFOTICKETSPERCLONING",
                           .information = "INFOTICKETS",
                           .check = "CONTROLLODATITIK",
                           .load = "LEGGITICKETSDAFILE",
                           .save = "SCRIVITICKETSSUFILE"},
              .download = {"TRANSFERDAECR_TIK", {"    %1", Text{693}, " %2"}, {Text{543}, "(TIK) :  %1"}},
              .upload = {"TRANSFERDAFILE_TIK", {"    %1", Text{692}, ", %2"}, {Text{543}, " (TIK) :  %1"}},
              .unavailable = {.line = {" ", Text{953}, " (TIK) !"}},
              .unformatted = {.line = {" ", Text{762}, " (TIK) !"}}},
    .protocol = {.number = 41, .transport = Protocol::Transport::Commands, .probed = true, .readEnd = "0"},
    .file = {.recordLength = recordLength, .countWidth = File::BinaryCounts, .spareCount = 2},
    .penDrive = &penDrive,
    .format = {.numbers = numbers,
               .amountDigitsNumber = 4,
               .isAbsentWithoutLength = true,
               .totals = sets,
               .counts = counts,
               .comparisons = comparisons},
    .fields = fields,
    .editing = {.captions = {.title = {"DataBase ", Text{132}, " -", Text{541}},
                             .titleOnFile = {"DataBase ", Text{132}, "  -  ", Text{27}},
                             .recordMenu = {"Gestione Tickets"},
                             .record = {Text{132}},
                             .row = {Text{132}, "  %1"}},
                .messages = {.notFormatted = neverFormatted,
                             .noFile = {Text{729}, "Tickets !!     "},
                             .notRead = plainNotRead},
                .sending = {"DbTickets", "Command1_Click", ""}},
};

}  // namespace configurator
