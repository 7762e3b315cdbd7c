#include "configurator/databases/descriptions/contents.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

constexpr auto ceilingTooLow = Text{1026};

constexpr int maxPromotionTypes = 20;

int reservedCountPerType(const Session&) {
  return 1;
}

bool hasEmptyType(const RecordContext& context) {
  const std::vector<int>& counts = context.format.counts;
  return std::ranges::any_of(std::span(counts).subspan(1, static_cast<std::size_t>(counts[0])),
                             [&context](int count) { return count <= reservedCountPerType(context.session); });
}

// Checks the number that the user has typed or, if he has typed none, the number that was read.
void checkWholeNumber(Check& check) {
  check.defaultToOldValue();
  parseWholeNumber(check);
}

// The ceiling must be higher than the threshold, unless the threshold is 0.
void checkThreshold(Check& check) {
  checkWholeNumber(check);
  Check ceilingCheck = check.partnerCheck();
  if (!check.isValid() || !check.isPartnerInFormat() || !ceilingCheck.isValid())
    return;
  const int threshold = check.entry.newValue.toInt();
  const int ceiling = ceilingCheck.entry.newValue.toInt();
  if (ceiling <= threshold && threshold != 0) {
    check.refuse(ceilingTooLow);
    ceilingCheck.refuse(ceilingTooLow);
  }
}

void setLimits(Session& session, const Format& format) {
  Limits::PromotionLimits& limits = session.limits.promotions;
  limits.typeCount = format.counts[0];
  std::ranges::copy(std::span(format.counts).subspan(1), limits.counts.begin() + 1);
}

constexpr Capitals capitals{.fromEditor = printsOnlyCapitals};
constexpr Content descriptor = description.withCapitalsIf(capitals);
constexpr Content ceiling{.check = checkWholeNumber};
constexpr Content threshold{.check = checkThreshold};
constexpr Content value = anyNumber.withCapitalsIf(capitals);
constexpr Content ownText = text.withCapitalsIf(capitals);

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},       // 1 decimals
    {{Text{60}, " 1"}, 2, Always},  // 2 length of all descriptors
    {{Text{60}, " 2"}, 3},
    {{Text{60}, " 3"}, 4},
    {{Text{60}, " 4"}, 5},
    {{Text{163}}, 6},               // 6 flags
    {{Text{1024}}, 7},              // 7 ceiling
    {{Text{1025}}, 8},              // 8 threshold
    {{Text{223}, " A"}, 9},         // 9 to 14 values
    {{Text{223}, " B"}, 10},
    {{Text{223}, " C"}, 11},
    {{Text{223}, " D"}, 12},
    {{Text{223}, " E"}, 13},
    {{Text{223}, " F"}, 14},
    {{Text{223}, " G"}, 15},        // 15 and 16 texts
    {{Text{223}, " H"}, 16},
    {{Text{223}, " I"}, 17},        // 17 to 20 are only stored
    {{Text{223}, " L"}, 18},
    {{Text{223}, " M"}, 19},
    {{Text{223}, " N"}, 20},
};

constexpr auto fields = allKeepingPadding({
    // caption          place  column  availability         content, partner
    {{Text{60}, " 1"},  {0, 24},    2, {2},                 descriptor},
    {{Text{60}, " 2"},  {24, 24},   3, alwaysOnRegister(3), descriptor},
    {{Text{60}, " 3"},  {48, 24},   4, alwaysOnRegister(4), descriptor},
    {{Text{60}, " 4"},  {72, 24},   5, alwaysOnRegister(5), descriptor},
    {{Text{163}},       {96, 4},    6, {6},                 flagWord({}, 12)},
    {{Text{409}},       {100, 4},   7, {7},                 ceiling},
    {{Text{410}},       {104, 4},   8, {8},                 threshold, -1},
    {{Text{179}, "_A"}, {108, 8},   9, {9},                 value},
    {{Text{179}, "_B"}, {116, 8},  10, {10},                value},
    {{Text{179}, "_C"}, {124, 6},  11, {11},                value},
    {{Text{179}, "_D"}, {130, 6},  12, {12},                value},
    {{Text{179}, "_E"}, {136, 4},  13, {13},                value},
    {{Text{179}, "_F"}, {140, 4},  14, {14},                value},
    {{Text{411}, "A"},  {144, 20}, 15, {15},                ownText},
    {{Text{411}, "B"},  {164, 20}, 16, {16},                ownText},
    hiddenField({184, 2}, Sent::Never),
    hiddenField({186, 2}, Sent::Never),
    hiddenField({188, 2}, Sent::Never),
    hiddenField({190, 2}, Sent::Never),
    hiddenField({192, 2}, Sent::Never),
    hiddenField({194, 2}, Sent::Never),
});
// clang-format on

constexpr auto totals = [] {
  std::array<TotalNumbers, 10> unnamed{};
  unnamed.fill({{"----------"}});
  return unnamed;
}();
constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{1023}}};
constexpr Caption typeNames[] = {{Text{131}, " NxM"}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1, 5},
    {Comparison::Kind::FormatNumber, 6, 11, 3},
};

constexpr ExchangeFiles exchangeFiles{.formatFile = "DbPromotionsStruct.txt",
                                      .formatNumberCount = 8,
                                      .recordFile = "DbPromotionsDesc.csv",
                                      .countsEmptyLines = true};

constexpr Caption abortText{Text{543}, " (PRM) :  %1\n%2    "};

constexpr int recordLength = 200;
static_assert(fieldsFillRecord(fields, recordLength));

}  // namespace

constinit const Database promotions{
    .dataFile = datafiles::promotions,
    .editorId = Editor::Promotions,
    .reportTexts = {.failureSuffix = "(PRM) ",
                    .routines = {.module = "R_DbPromozioni",
                                 .probe = "INFOPROMOZIONIPERCLONING",
                                 .readFormat = "INFOPROMOZIONI",
                                 .check = "CONTROLLODATIPRM",
                                 .load = "LEGGIPROMOZIONIDAFILE",
                                 .save = "SCRIVIPROMOZIONISUFILE"},
                    .download = {"TRANSFERDAECR_PRM", {"    %1", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFERDAFILE_PRM", {"    %1", Text{692}, " %2"}, abortText, {}, " , "}},
    .protocol = {.number = 40, .transport = Protocol::Transport::Commands, .hasProbe = true, .readSuffix = "0"},
    .fileLayout = {.recordLength = recordLength, .countWidth = DataFileLayout::BinaryCounts, .spareByteCount = 2},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.numbers = numbers,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .typeNames = typeNames,
                    .maxTypes = maxPromotionTypes,
                    .comparisons = comparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", inCapitals(Text{131}), " - ", Text{541}},
                            .titleOnFile = {"DataBase ", inCapitals(Text{131}), " - ", inCapitals(Text{27})},
                            .recordMenu = {"Gestione Promozioni"},
                            .type = {Text{407}},
                            .record = {Text{408}},
                            .row = {Text{408}, " %1"}},
               .messages = {.absent = {{Text{953}, "\n", Text{711}}},
                            .notFormatted = notFormatted,
                            .noFile = {Text{729}, " PRM !!     "},
                            .notRead = plainNotRead,
                            .failureSuffix = "(PRM)  "},
               .errorNames = {"DbPromozioni", "Command3_Click", "di Save Dati (Command3_Click) : "},
               .probeOptions = {.needsName = true},
               .reservedCount = reservedCountPerType,
               .isEmpty = hasEmptyType},
};

}  // namespace configurator
