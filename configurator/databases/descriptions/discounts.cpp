#include "configurator/databases/descriptions/contents.h"

// Discounts and mark-ups have types. Types 1 and 2 are percentages, types 3 and 4 are amounts.
namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

constexpr int percentageTypeCount = 2;
constexpr int namedTypeCount = 4;
constexpr int shortNameLength = 8;
constexpr int recordLength = 100;
constexpr int headerRecordCount = 2;

int reservedCountPerType(const Session& session) {
  return session.has(common::ReservedDiscounts) ? 1 : 0;
}

bool hasOnlyReservedDiscounts(const RecordContext& context) {
  const auto recordCounts = std::span(context.format.counts).subspan(1, namedTypeCount);
  return context.session.has(common::FormatQuery) && std::ranges::max(recordCounts) <= 1;
}

// Older models accept names of up to shortNameLength characters. Newer models report how long a name may be.
bool hasLongNames(const Session& session) {
  return session.matchesAnyTrait(common::FormatQuery | common::ExtendedCharacters);
}

int maxNameLength(const RecordContext& context) {
  return hasLongNames(context.session) ? maxDescriptionLength(context) : shortNameLength;
}

// Checks the name that the user has typed. If he has typed none, the old name becomes the new value on newer models. On
// older models, this happens only if the old name is too long, and it is then cut to shortNameLength characters.
void checkName(Check& check) {
  Entry& name = check.entry;
  if (!name.newValue.isEmpty())
    checkDescription(check);
  else if (hasLongNames(check.context.session))
    name.newValue = name.oldValue;
  else if (name.oldValue.size() > shortNameLength)
    name.newValue = name.oldValue.first(shortNameLength);
}

bool isPercentage(const RecordContext& context) {
  return context.address.type <= percentageTypeCount;
}

void checkValue(Check& check) {
  constexpr int percentageDigits = 4;
  if (isPercentage(check.context))
    checkPercentage(check, percentageDigits, 99.99);
  else
    checkAmount(check);
}

int decimalsOfValue(const RecordContext& context) {
  constexpr int percentageDecimals = 2;
  return isPercentage(context) ? percentageDecimals : decimalsOfAmounts(context);
}

// Whether the file has only discounts and mark-ups with percentages, while the register also has those with amounts.
// Such a file can be uploaded to this register, so compareFormats() then does not compare the numbers of types and
// records.
bool onlyRegisterHasAmounts(const Format& configurationFormat, const Format& registerFormat) {
  return configurationFormat.counts[0] == percentageTypeCount && registerFormat.counts[0] == namedTypeCount;
}

void setLimits(Session& session, const Format& format) {
  auto& limits = session.limits.discountCounts;
  for (std::size_t type = 0; type < limits.size(); ++type)
    limits[type] = format.counts[type] - (type == 0 ? 0 : reservedCountPerType(session));
}

void writeBlanksBehindTotals(platform::Record& preamble) {
  constexpr int offset = headerRecordCount * recordLength + 32;
  preamble.setText(offset, 48, {});
}

constexpr Content name{.check = checkName,
                       .maxLength = maxNameLength,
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
constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{1019}}};
constexpr Caption typeNames[namedTypeCount] = {{Text{1015}}, {Text{1016}}, {Text{1017}}, {Text{1018}}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1, 1, onlyRegisterHasAmounts, Comparison::Mismatch::Different},
    {Comparison::Kind::Count, 1, 10, 6, onlyRegisterHasAmounts},
    {Comparison::Kind::FormatNumber, 4, 4},
    {Comparison::Kind::FormatNumber, 3, 5},
};

constexpr ExchangeFiles exchangeFiles{
    .formatFile = "DBDiscountMarkUpStruct.txt", .formatNumberCount = 6, .recordFile = "DBDiscountMarkUpDesc.csv"};

constexpr Caption abortText{Text{543}, "(SCM) :  %1"};

static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 8);

}  // namespace

constinit const Database discounts{
    .dataFile = datafiles::discounts,
    .editorId = Editor::Discounts,
    .reportTexts = {.failureSuffix = "(SCM)",
                    .routines = {.module = "R_DBSCMAG",
                                 .probe = "INFOSCONTIMAGGIORAZIONIPERCLONING",
                                 .readFormat = "INFOSCMAGG",
                                 .check = "CONTROLLODATISCMAG",
                                 .load = "LEGGISCMAGGSUFILE",
                                 .save = "SCRIVISCMAGGSUFILE",
                                 .readFileFormat = "INFOSCMAGSUFILE"},
                    .download = {"TRANSFDAECR_SCM", {"     %1", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFDAFILE_SCM", {"     %1", Text{692}, " %2"}, abortText}},
    .protocol = {.number = 35,
                 .transport = Protocol::Transport::DatabaseControl,
                 .informationLayout = {{.formatNumberCount = 6, .totalsOffset = 8}}},
    .fileLayout = {.recordLength = recordLength,
                   .headerRecordCount = headerRecordCount,
                   .countWidth = DataFileLayout::BinaryCounts,
                   .fillPreamble = writeBlanksBehindTotals},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.heading = {Text{989}}, .unnamedType = {"     ."}},
                    .numbers = numbers,
                    .amountDigitsPosition = 3,
                    .decimals = decimalsInFormat,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .typeNames = typeNames,
                    .maxTypes = 12,
                    .comparisons = comparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", inCapitals(Text{123}), " - ", Text{541}},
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
               .errorNames = {"DbScontiMagg", "Command1_Click", " Save Dati (Command1_Click) : "},
               .reservedCount = reservedCountPerType,
               .isEmpty = hasOnlyReservedDiscounts},
};

}  // namespace configurator
