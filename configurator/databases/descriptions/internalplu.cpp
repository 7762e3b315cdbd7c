#include "configurator/databases/descriptions/sales.h"

namespace configurator {
namespace {

using namespace contents;

int maxDepartment(const RecordContext& context) {
  return context.session.limits.sizes.departmentCount;
}

void setLimits(Session& session, const Format& format) {
  session.limits.sizes.internalPluCount = format.counts[0];
}

constexpr Flag flags[] = {{{Text{148}}}};

constexpr Content name =
    salesDescription.withCapitalsIf({.fromEditor = printsOnlyCapitals, .fromFile = mayPrintOnlyCapitals});
constexpr Content department{.check = checkRequiredLink, .maxNumber = maxDepartment, .hint = maxHint};

constexpr auto numbers = numbersInPluFormat(Text{747});
// Positions in `numbers`, counted from 1. The editor's page about the database's format lists these sizes, such as the
// length of the description, in this order. It leaves out the other sizes in `numbers`.
constexpr int listedNumbers[] = {1, 2, 3, 4, 7, 5, 6, 8, 9, 10, 11, 12};

// clang-format off
constexpr Field fields[] = {
    // caption             place  column  availability   content, partner, row, sent
    {{Text{60}},           {0, 30},    2, {2},           name},
    {{Text{176}, " 1"},    {30, 16},   3, price(1),      amount},
    {{Text{176}, " 2"},    {46, 16},   4, price(2),      amount},
    {{Text{176}, " 3"},    {62, 16},   5, price(3),      amount},
    {{Text{176}, " 4"},    {78, 16},   6, price(4),      amount},
    {{Text{61}},           {108, 3},   7, {7},           department},
    {{Text{177}},          {102, 3},   8, {5},           anyNumber},  // logo
    {{Text{178}},          {105, 3},   9, {6},           promotionNumber, +4},
    {{Text{163}},          {94, 8},   18, {8},           flagWord(flags)},
    {{Text{179}, " HALO"}, {111, 12}, 10, {9},           amount},
    {{Text{179}, " LALO"}, {123, 12}, 11, {10},          lowestAmount, -1},
    {{Text{156}},          {135, 16}, 12, {11},          promotionType, -4},
    {{Text{158}},          {151, 16}, 13, {12},          amount},  // recycling fee
    {{Text{1109}},         {175, 12}, 19, width(17, 20), stock,           0, Row::Visible, Sent::IfAvailable},
    {{Text{159}},          {167, 2},  14, width(13, 2),  discountType,   +1, Row::Visible, Sent::UnlessZero},
    {{Text{160}},          {169, 2},  15, width(14, 2),  numberInType,   -1, Row::Visible, Sent::UnlessZero},
    {{Text{161}},          {171, 2},  16, width(15, 2),  markUpType,     +1, Row::Visible, Sent::UnlessZero},
    {{Text{162}},          {173, 2},  17, width(16, 2),  numberInType,   -1, Row::Visible, Sent::UnlessZero},
};
// clang-format on

constexpr Caption counts[] = {{Text{695}, Text{115}}};

constexpr int recordLength = 200;
static_assert(fieldsFillRecord(fields, recordLength) && pluTotals[0].lengthCount() == 32);

}  // namespace

constinit const Database internalPlu{
    .dataFile = datafiles::internalPlu,
    .editorId = Editor::InternalPlu,
    .reportTexts = {.failureSuffix = "(PIN)",
                    .routines = {.module = "R_DBPluInt",
                                 .probe = "INFOPLUInterniPERCLONING",
                                 .readFormat = "INFOPLUINTERNI",
                                 .check = "CONTROLLODATIPLUINT",
                                 .load = "LEGGIPLUINTDAFILE",
                                 .save = "SCRIVIPLUINTERNISUFILE",
                                 .suffix = "PLUINT"},
                    .download = {.routine = "TRANSFDAECR_PLUINT",
                                 .refusalText = {"    ", Text{529}, "%1", Text{1427}, "%2"},
                                 .abortText = {Text{543}, "(PLU I) :  %1"}},
                    .upload = {.routine = "TRANSFDAFILE_PLUINT", .abortText = {Text{543}, "(PLU Int) :  %1"}},
                    .unavailable = {.line = {Text{953}, " (PIN) "}}},
    .protocol = {.number = 30,
                 .transport = Protocol::Transport::Commands,
                 .informationLayout = {{.formatNumberCount = 12, .totalsOffset = 14, .needsAllNumbers = true}},
                 .maxAttempts = 2},
    .fileLayout = {.recordLength = recordLength, .countWidth = 4, .spareByteCount = 4},
    .exchangeFiles = nullptr,
    .formatTable = {.page = {.listedPositions = listedNumbers, .totalSetCount = 1},
                    .numbers = numbers,
                    .amountDigitsPosition = 4,
                    .decimals = decimalsInFormat,
                    .needsDescriptionLength = true,
                    .totals = pluTotals,
                    .countCaptions = counts,
                    .comparisons = salesComparisons,
                    .setLimits = setLimits},
    .fields = fields,
    .editor = {.captions = {.title = {"DataBase ", Text{115}, " -", Text{541}},
                            .titleOnFile = {"DataBase ", Text{115}, " -  MODIFICA"},
                            .recordMenu = {"Gestione PLU Interni"},
                            .formatMenu = {"Info DB"},
                            .record = {Text{115}},
                            .row = {Text{115}, "  %1"},
                            .formatName = Text{180}},
               .messages = {.noFile = {Text{729}, " PLU INTERNI !!     "},
                            .notRead = {{Text{868}, "%1"}, Icon::Critical},
                            .notSent = {{Text{540}, "%1"}, Icon::Critical}},
               .errorNames = {"DBPluInterni", "Command1_Click", ""},
               .probeOptions = {.toleratesRefusal = true},
               .trimsValues = true},
};

}  // namespace configurator
