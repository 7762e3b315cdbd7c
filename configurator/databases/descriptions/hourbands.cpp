#include "configurator/databases/descriptions/contents.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

// Returns 0, no limit, for a configuration or a pen drive: which register will get the text is known only at an upload.
int maxInfoLength(const RecordContext& context) {
  constexpr int positionInFormat = 4;
  return context.isOnRegister() ? context.format.formatNumberAt(positionInFormat) : 0;
}

constexpr Content info = text.withClearedText("0").with(&Content::maxLength, maxInfoLength);

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{697}}, 2, Always},  // 2 length of the description
    {{Text{163}}, 3},          // 3 flags
    {{Text{223}, " A"}, 4},    // 4 Info A
};

constexpr auto fields = allKeepingPadding({
    // caption          place column availability content
    {{Text{60}},        {0, 30},  2, {2},       description.withCapitalsIf({.fromEditor = printsOnlyCapitals})},
    {{Text{163}},       {30, 8},  4, {3},       flagWord()},
    {{Text{223}, "_A"}, {38, 16}, 3, {4},       info},
});
// clang-format on

constexpr TotalNumbers totals[] = {
    {amountCaption(Text{699}), 2, Always},
    {amountCaption(Text{702}, "_A : "), 2},
};
constexpr std::array<TotalSet, 2> sets{{{{Text{698}, " 1"}, totals}, {{Text{698}, " 2"}, totals}}};
constexpr Caption counts[] = {{Text{694}}};

constexpr Comparison comparisons[] = {
    {Comparison::Kind::Count, 0, 1},
    {Comparison::Kind::FormatNumber, 3, 4},
};

constexpr ExchangeFiles exchangeFiles{.formatFile = "DbHourlyStruct.txt",
                                      .formatNumberCount = 4,
                                      .mayLackTotals = true,
                                      .recordFile = "DbHourlyDesc.csv"};

constexpr Caption abortText{Text{543}, " %1 (ORA)\n%2    "};

constexpr int recordLength = 80;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 4);

}  // namespace

constinit const Database hourBands{
    .dataFile = datafiles::hourBands,
    .editorId = Editor::HourBands,
    .reportTexts = {.failureSuffix = "(ORA) ",
                    .routines = {.module = "R_DBOrari",
                                 .probe = "INFOORARIPERCLONING",
                                 .readFormat = "INFOORARI",
                                 .check = "CONTROLLODATIORARI",
                                 .load = "LEGGIORARISUFILE",
                                 .save = "SCRIVIORARISUFILE",
                                 .errorPrefix = {Text{576}, "in routine %1 : "}},
                    .download = {"TRANSFDAECR_ORA", {"     %1 ", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFDAFILE_ORA", {"     %1 ", Text{692}, " %2"}, abortText}},
    .protocol = {.number = 36,
                 .transport = Protocol::Transport::DatabaseControl,
                 .informationLayout = {{.formatNumberCount = 4, .totalsOffset = 6}}},
    .fileLayout = {.recordLength = recordLength, .headerRecordCount = 2, .countWidth = 3, .spareByteCount = 3},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.page = {.totalSetCount = 1},
                    .numbers = numbers,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .comparisons = comparisons},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", inCapitals(Text{120}), " - ", Text{541}},
                            .titleOnFile = {"DataBase ", inCapitals(Text{120}), " - ", inCapitals(Text{27})},
                            .recordMenu = {"Gestione Orari"},
                            .formatMenu = infoMenu,
                            .record = {Text{228}},
                            .row = {Text{228}, " %1"},
                            .newValues = Text{224}},
               .messages = {.notFormatted = neverFormatted,
                            .empty = emptyAndClosing,
                            .noFile = {Text{704}, inCapitals(Text{120}), " !!     "},
                            .notRead = plainError},
               .errorNames = {"DBOrari", "Command3_Click", "di Save Dati (Command3_Click) : "}},
};

}  // namespace configurator
