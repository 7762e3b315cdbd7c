#include "configurator/databases/descriptions/contents.h"

// Discounts and mark-ups have types. Types 1 and 2 are percentages, types 3 and 4 are amounts.
namespace configurator {
namespace {

using namespace contents;
using enum Listed;

constexpr int percentageTypes = 2;
constexpr int namedTypes = 4;
constexpr int shortName = 8;
constexpr int recordLength = 100;
constexpr int headerRecords = 2;

int reservedPerType(const Session& session) {
  return session.has(common::ReservedDiscounts) ? 1 : 0;
}

bool hasOnlyReservedDiscounts(const RecordView& record) {
  const auto entries = std::span(record.format.counts).subspan(1, namedTypes);
  return record.session.has(common::FormatQuery) && std::ranges::max(entries) <= 1;
}

// Older models accept names of up to shortName characters. Newer models report how long a name may be.
bool hasLongNames(const Session& session) {
  return session.matchesAnyTrait(common::FormatQuery | common::ExtendedCharacters);
}

int maxNameLength(const RecordView& record) {
  return hasLongNames(record.session) ? maxDescriptionLength(record) : shortName;
}

// Checks the name that the user has typed. If he has typed none, newer models get the present name again. Older models
// get the present name again only if it is too long, cut to shortName characters.
void checkName(Check& check) {
  Entry& name = check.entry;
  if (!name.typed.isEmpty())
    checkTypedDescription(check);
  else if (hasLongNames(check.record.session))
    name.typed = name.read;
  else if (name.read.size() > shortName)
    name.typed = name.read.first(shortName);
}

bool isPercentage(const RecordView& record) {
  return record.address.type <= percentageTypes;
}

void checkValue(Check& check) {
  constexpr int percentageDigits = 4;
  if (isPercentage(check.record))
    checkPercentage(check, percentageDigits, 99.99);
  else
    checkAmount(check);
}

int decimalsOfValue(const RecordView& record) {
  constexpr int ofPercentages = 2;
  return isPercentage(record) ? ofPercentages : decimalsOfAmounts(record);
}

// Whether the file has only discounts and mark-ups with percentages, while the register also has those with amounts.
// A file with percentages only can be uploaded to this register, so the numbers of types and records are not compared.
bool onlyRegisterHasAmounts(const Format& file, const Format& ecr) {
  return file.counts[0] == percentageTypes && ecr.counts[0] == namedTypes;
}

void setLinkableCounts(Session& session, const Format& format) {
  auto& limits = session.limits.discountCounts;
  for (std::size_t type = 0; type < limits.size(); ++type)
    limits[type] = format.counts[type] - (type == 0 ? 0 : reservedPerType(session));
}

void blankBehindTotals(platform::Record& preamble) {
  constexpr int behindTotals = headerRecords * recordLength + 32;
  preamble.setText(behindTotals, 48, {});
}

constexpr Content name{.check = checkName,
                       .length = maxNameLength,
                       .hint = description.hint,
                       .capitals = {.fromEditor = printsOnlyCapitals},
                       .isText = true};
constexpr Content value{.check = checkValue, .decimals = decimalsOfValue};

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},   // 1 decimals
    {{Text{201}}, 2, Always},   // 2 length of the description
    {{Text{1020}}, 3, Always},  // 3 digits of an amount
    {{Text{163}}, 4, Always},   // 4 flags
    {{Text{223}, " A"}, 5},     // 5 Info A
    {{Text{223}, " B"}, 6},     // 6 Info B
};

constexpr auto fields = allKeepingPadding({
    // caption          place column availability         content
    {{Text{60}},        {0, 30},  2, {2},                 name},
    {{Text{179}},       {30, 16}, 3, alwaysOnRegister(3), value},
    {{Text{163}},       {46, 8},  6, {4},                 flagWord()},
    {{Text{223}, "_A"}, {54, 16}, 4, {5},                 text},
    {{Text{223}, "_B"}, {70, 16}, 5, {6},                 text},
});
// clang-format on

constexpr TotalNumbers totals[] = {
    {{Text{1021}, Text{701}}, 2, Always},  // given
    {{Text{1022}, Text{702}}, 2, Always},  // cancelled
    {amountCaption(Text{867}, "A  : "), 2, UnlessFirstIsZero},
    {amountCaption(Text{867}, "B  : "), 2, UnlessFirstIsZero},
};
constexpr auto sets = twice(totals);
constexpr Caption counts[] = {{Text{1019}}};
constexpr Caption typeNames[namedTypes] = {{Text{1015}}, {Text{1016}}, {Text{1017}}, {Text{1018}}};

constexpr Comparison comparisons[] = {
    {Comparison::What::Count, 0, 1, 1, onlyRegisterHasAmounts, Comparison::Misfit::Different},
    {Comparison::What::Count, 1, 10, 6, onlyRegisterHasAmounts},
    {Comparison::What::FormatNumber, 4, 4},
    {Comparison::What::FormatNumber, 3, 5},
};

constexpr ExchangeSet penDrive{
    .structureFile = "DBDiscountMarkUpStruct.txt", .structureNumbers = 6, .recordFile = "DBDiscountMarkUpDesc.csv"};

constexpr Caption brokeOff{Text{543}, "(SCM) :  %1"};

static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 8);

}  // namespace

constinit const Database discounts{
    .names = {.file = datafiles::discounts,
              .editor = Editor::Discounts,
              .inLog = "(SCM)",
              .routines = {.module = "R_DBSCMAG",
                           .probe = "INFOSCONTIMAGGIORAZIONIPERCLONING",
                           .information = "INFOSCMAGG",
                           .check = "CONTROLLODATISCMAG",
                           .load = "LEGGISCMAGGSUFILE",
                           .save = "SCRIVISCMAGGSUFILE",
                           .informationOnFile = "INFOSCMAGSUFILE"},
              .download = {"TRANSFDAECR_SCM", {"     %1", Text{693}, " %2"}, brokeOff},
              .upload = {"TRANSFDAFILE_SCM", {"     %1", Text{692}, " %2"}, brokeOff}},
    .protocol = {.number = 35,
                 .transport = Protocol::Transport::DatabaseTransfer,
                 .information = {{.numbers = 6, .totalsAt = 8}}},
    .file = {.recordLength = recordLength,
             .headerRecords = headerRecords,
             .countWidth = File::BinaryCounts,
             .fillPreamble = blankBehindTotals},
    .penDrive = &penDrive,
    .format = {.page = {.heading = {Text{989}}, .furtherType = {"     ."}},
               .numbers = numbers,
               .amountDigitsNumber = 3,
               .decimals = decimalsInFormat,
               .isAbsentWithoutLength = true,
               .totals = sets,
               .counts = counts,
               .types = typeNames,
               .mostTypes = 12,
               .comparisons = comparisons,
               .setLinkableCounts = setLinkableCounts},
    .fields = fields,
    .editing = {.captions = {.title = {"DataBase ", inCapitals(Text{123}), " - ", Text{541}},
                             .titleOnFile = {"DataBase ", inCapitals(Text{123}), " - ", Text{27}},
                             .recordMenu = {"Gestione Sconti e Maggiorazioni"},
                             .formatMenu = infoMenu,
                             .type = {Text{316}},
                             .legend = {Text{1019}},
                             .record = {Text{315}},
                             .row = {Text{315}, "  %1"}},
                .messages = {.notFormatted = neverFormatted,
                             .noFile = {Text{729}, " (", Text{123}, ")   "},
                             .notRead =
                                 explained("Errore in fase di lettura SCMAGG !!!", chooseRecordAgain, Icon::Critical)},
                .sending = {"DbScontiMagg", "Command1_Click", " Save Dati (Command1_Click) : "},
                .reserved = reservedPerType,
                .isEmpty = hasOnlyReservedDiscounts},
};

}  // namespace configurator
