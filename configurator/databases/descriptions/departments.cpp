#include "configurator/databases/engine/description.h"

namespace configurator {
namespace {

// clang-format off
constexpr FormatNumber format[] = {
    {{Text{250}}, 1},    // 1 decimals
    {{Text{697}}, 3},    // 2 length of the description
    {{Text{846}}, 2},    // 3 prices
    {{Text{847}}, 4},    // 4 digits of an amount
    {{Text{152}}, 5},    // 5 VAT of goods
    {{Text{848}}, 6},    // 6 VAT of services
    {{Text{155}}, 7},    // 7 merchandise group
    {{Text{163}}, 8},    // 8 flags
    {{Text{849}}, 9},    // 9 HALO
    {{Text{850}}, 10},   // 10 LALO
    {{Text{156}}, 11},   // 11 promotion form
    {{Text{157}}, 12},   // 12 promotion kind
    {{Text{158}}, 13},   // 13 recycling fee
    {{Text{159}}, 15},   // 14 discount form
    {{Text{160}}, 16},   // 15 discount kind
    {{Text{851}}, 17},   // 16 mark-up form
    {{Text{852}}, 18},   // 17 mark-up kind
    {{Text{1109}}, 14},  // 18 stock
};

constexpr Place besides(int offset, int width) { return {offset, width, Place::File::Side}; }
constexpr Kept price(int number) { return {3, number}; }
constexpr Kept width(int number, int most) { return {number, 1, most}; }

constexpr Field fields[] = {
    // caption         place       column  kept by        rule, partner, row
    {{Text{60}},       {0, 30},         2, {2},           rules::description},                  // description
    {{Text{150}, "1"}, {30, 16},        3, price(1),      rules::amount, 0, Row::Free},         // price 1
    {{Text{150}, "2"}, {46, 16},        4, price(2),      rules::amount, 0, Row::Free},         // price 2
    {{Text{150}, "3"}, {62, 16},        5, price(3),      rules::amount, 0, Row::Free},         // price 3
    {{Text{150}, "4"}, {78, 16},        6, price(4),      rules::amount, 0, Row::Free},         // price 4
    {{Text{152}},      {102, 3},        7, {5},           rules::goodsVat, +1, {}, Text{746}},  // VAT, goods
    {{Text{151}},      {105, 3},        8, {6},           rules::servicesVat},                  // VAT, services
    {{Text{155}},      {108, 3},        9, {7},           rules::group},                        // product group
    {{Text{163}},      {94, 8},        19, {8},           rules::flags, 0, Row::Free},          // flags
    {{Text{153}},      {111, 12},      10, {9},           rules::amount},                       // HALO
    {{Text{154}},      {123, 12},      11, {10},          rules::lowestAmount, -1},             // LALO
    {{Text{156}},      {135, 16},      12, {11},          rules::pair, +1},                     // promotion form
    {{Text{157}},      {151, 16},      13, {12},          rules::pair, -1},                     // promotion kind
    {{Text{158}},      {167, 16},      14, {13},          rules::amount},                       // recycling fee
    {{Text{1109}},     besides(0, 12), 20, width(18, 14), rules::amount},                       // stock
    {{Text{159}},      {183, 2},       15, width(14, 2),  rules::pair, +1, Row::Hidden},        // discount form
    {{Text{160}},      {185, 2},       16, width(15, 2),  rules::pair, -1, Row::Hidden},        // discount kind
    {{Text{161}},      {187, 2},       17, width(16, 2),  rules::pair, +1, Row::Hidden},        // mark-up form
    {{Text{162}},      {189, 2},       18, width(17, 2),  rules::pair, -1, Row::Hidden},        // mark-up kind
};

constexpr TotalNumbers totals[] = {
    {{Text{208}}, 2, true},
    {{Text{147}}, 2},
    {{Text{854}}, 2},
    {{Text{855}}, 2},
    {{Text{856}}, 2},
    {{Text{857}}, 2},
    {{Text{858}}, 2},
    {{Text{859}}, 2},
    {{Text{860}}, 2},
    {{Text{861}}, 2},
    {{Text{862}}},
    {{Text{863}}},
    {{Text{864}}, 2},
    {{Text{865}}, 2},
    {{Text{866}}, 2},
    {{Text{867}, "A"}, 2},
    {{Text{867}, "B"}, 2},
    {{Text{867}, "C"}, 2},
    {{Text{867}, "D"}, 2},
    {{Text{867}, "E"}, 2},
    {{Text{867}, "F"}, 2},
    {{Text{867}, "G"}, 2},
    {{Text{179}, " A"}},
    {{Text{179}, " B"}},
    {{Text{179}, " C"}},
    {{Text{179}, " D"}},
};
// clang-format on

constexpr Caption counts[] = {{Text{845}}};
constexpr Text flags[] = {Text{143}, Text{144}, Text{145}, Text{146}, Text{147}, Text{148}};

constexpr Comparison comparisons[] = {
    {Comparison::What::Count, 0, 1},
    {Comparison::What::FormatNumber, 9, 5},
    {Comparison::What::FormatNumber, 10, 6},
    {Comparison::What::FormatNumber, 4, 7},
};

constexpr Information information{.numbers = 13, .totals = 16, .counts = 108};
constexpr int recordLength = 200;
static_assert(fillRecord(fields, recordLength) && nameTotals(totals, information));

}  // namespace

constinit const Database departments{
    .number = devices::Database::REP,
    .transport = Database::Transport::Commands,
    .information = information,
    .file = datafiles::departments,
    .nameInLog = "REP",
    .window = "DBReparti",
    .routines = {.module = "R_DBReparti",
                 .download = "TRANSFDAECR_REP",
                 .upload = "TRANSFDAFILE_REP",
                 .probe = "INFOREPARTIPERCLONING",
                 .information = "INFOREPARTI",
                 .check = "CONTROLLODATIREP",
                 .load = "LEGGIREPARTIDAFILE",
                 .save = "SCRIVIREPARTISUFILE"},
    .record = Text{166},
    .CodiceChiamante = 1,
    .recordLength = recordLength,
    .structureFile = "DbDepartmentStruct.txt",
    .structureNumbers = 14,
    .exchangeFile = "DbDepartmentDesc.csv",
    .format = format,
    .listedNumbers = 8,
    .amountDigits = 4,
    .totals = totals,
    .counts = counts,
    .comparisons = comparisons,
    .fields = fields,
    .flags = flags,
    .attempts = 2,
    .capitalsFromFile = "R2.1.0",
    .capitalsFromEditor = "R2.1.0I",
    .promotion = {.form = 12, .kind = 13},
    .unsaved = Text{840},
};

}  // namespace configurator
