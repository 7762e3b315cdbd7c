#include "configurator/databases/engine/description.h"

namespace configurator {
namespace {

// clang-format off
constexpr FormatNumber format[] = {
    {{Text{250}}, 1},        // 1 decimals
    {{Text{697}}, 2},        // 2 length of the description
    {{Text{163}}, 3},        // 3 flags
    {{Text{223}, " A"}, 4},  // 4 Info A
};

constexpr Field fields[] = {
    // caption          place column kept by rule, partner, row
    {{Text{60}},        {0, 30},  2, {2}, rules::description},  // description
    {{Text{163}},       {30, 8},  4, {3}, rules::flags},        // flags
    {{Text{223}, " A"}, {38, 16}, 3, {4}},                      // Info A
};
// clang-format on

constexpr TotalNumbers totals[] = {
    {{Text{208}}, 2, true},
    {{Text{702}, "A"}, 2},
};

constexpr Caption counts[] = {{Text{694}}};

constexpr Comparison comparisons[] = {
    {Comparison::What::Count, 0, 1},
    {Comparison::What::FormatNumber, 3, 4},
};

constexpr Information information{.numbers = 4, .totals = 6, .counts = 14};
constexpr int recordLength = 80;
static_assert(fillRecord(fields, recordLength) && nameTotals(totals, information));

}  // namespace

constinit const Database hourBands{
    .number = devices::Database::ORA,
    .transport = Database::Transport::DatabaseTransfer,
    .information = information,
    .file = datafiles::hourBands,
    .nameInLog = "ORA",
    .window = "DBOrari",
    .routines = {.module = "R_DBOrari",
                 .download = "TRANSFDAECR_ORA",
                 .upload = "TRANSFDAFILE_ORA",
                 .probe = "INFOORARIPERCLONING",
                 .information = "INFOORARI",
                 .check = "CONTROLLODATIORARI",
                 .load = "LEGGIORARISUFILE",
                 .save = "SCRIVIORARISUFILE"},
    .record = Text{228},
    .CodiceChiamante = 7,
    .recordLength = recordLength,
    .headerRecords = 2,
    .structureFile = "DbHourlyStruct.txt",
    .structureNumbers = 4,
    .mayLackTotals = true,
    .exchangeFile = "DbHourlyDesc.csv",
    .format = format,
    .listedNumbers = 2,
    .lengthTells = true,
    .totals = totals,
    .counts = counts,
    .comparisons = comparisons,
    .fields = fields,
    .capitalsFromEditor = "R2.1.0",
};

}  // namespace configurator
