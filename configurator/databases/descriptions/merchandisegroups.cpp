#include "configurator/databases/descriptions/contents.h"

namespace configurator {
namespace {

using namespace contents;
using enum DisplayRule;

void setLimits(Session& session, const Format& format) {
  session.limits.sizes.merchandiseGroupCount = format.counts[0];
}

constexpr Flag flags[] = {{{Text{1130}}}};

// clang-format off
constexpr FormatNumber numbers[] = {
    {{Text{250}}, 1, Always},  // 1 decimals
    {{Text{697}}, 2, Always},  // 2 length of the description
    {{Text{163}}, 3},          // 3 flags
    {{Text{223}, " A"}, 4},    // 4 Info A
};

constexpr auto fields = allKeepingPadding({
    // caption          place column availability content
    {{Text{60}},        {0, 30},  2, {2},     description.withCapitalsIf({.fromEditor = mayPrintOnlyCapitals})},
    {{Text{163}},       {30, 8},  4, {3},     flagWord(flags)},
    {{Text{223}, "_A"}, {38, 16}, 3, {4},     text.withClearedText("0")},
});
// clang-format on

constexpr TotalNumbers totals[] = {
    {amountCaption(Text{208}, ":"), 1, Always},
    {amountCaption(Text{702}, " A:"), 2},
};
constexpr auto sets = bothSets(totals);
constexpr Caption counts[] = {{Text{695}, Text{117}}};
constexpr Comparison comparisons[] = {{Comparison::Kind::Count, 0, 1}};

constexpr ExchangeFiles exchangeFiles{
    .formatFile = "DbGroupStruct.txt", .formatNumberCount = 4, .recordFile = "DbGroupDesc.csv"};

constexpr Caption abortText{Text{543}, " %1 (GRM) "};

constexpr int recordLength = 80;
static_assert(fieldsFillRecord(fields, recordLength) && sets[0].lengthCount() == 3);

}  // namespace

constinit const Database merchandiseGroups{
    .dataFile = datafiles::merchandiseGroups,
    .editorId = Editor::MerchandiseGroups,
    .reportTexts = {.failureSuffix = "(GRM)",
                    .routines = {.module = "R_DBMerce",
                                 .probe = "INFOGRMERCEPERCLONING",
                                 .readFormat = "INFOMERCE",
                                 .check = "CONTROLLODATIMERCI",
                                 .load = "LEGGIGRMSUFILE",
                                 .save = "SCRIVIMERCESUFILE",
                                 .errorPrefix = {Text{576}, "%1 : "}},
                    .download = {"TRANSFDAECR_GRM", {"    %1", Text{693}, " %2"}, abortText},
                    .upload = {"TRANSFDAFILE_GRM", {"    %1", Text{692}, " %2"}, abortText}},
    .protocol = {.number = 37,
                 .transport = Protocol::Transport::DatabaseControl,
                 .informationLayout = {{.formatNumberCount = 4, .totalsOffset = 6}}},
    .fileLayout = {.recordLength = recordLength, .headerRecordCount = 2, .countWidth = 3, .spareByteCount = 3},
    .exchangeFiles = &exchangeFiles,
    .formatTable = {.numbers = numbers,
                    .needsDescriptionLength = true,
                    .totals = sets,
                    .countCaptions = counts,
                    .comparisons = comparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", Text{117}, " - ", Text{541}},
                            .titleOnFile = {Text{981}},
                            .recordMenu = {"Gestione Gruppi Merceologici"},
                            .formatMenu = infoMenu,
                            .record = {Text{440}},
                            .row = {Text{440}, "  %1"}},
               .messages = {.noFile = {Text{729}, Text{117}, " !!     "},
                            .notRead = plainError,
                            .failureSuffix = "(Gruppi Merceologici)"},
               .errorNames = {"DBGruppiMerceologici", "Command1_Click", "di Save Dati (Command1_Click) : "}},
};

}  // namespace configurator
