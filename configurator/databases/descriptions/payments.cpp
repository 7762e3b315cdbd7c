#include "configurator/core/session.h"
#include "configurator/databases/engine/format.h"

namespace configurator {
namespace {

constexpr int cash = 1;            // the payment type whose forms from 2 on are other currencies
constexpr int cashForms = 6;       // of every register
constexpr int mostCashForms = 11;  // of some

bool isCurrency(Address address, bool onRegister) {
  if (!onRegister)
    return address.type == cash && address.number > 1;
  constexpr std::array withoutCurrencies{3, 4, 6, 7};
  return address.number > 1 && address.number <= cashForms &&
         std::ranges::find(withoutCurrencies, address.type) == withoutCurrencies.end();
}

bool mayBeRefused(Address address) {
  return address.type == cash && address.number > cashForms;
}

// This model uses only the first of the currencies that its files have room for.
bool isLocked(const Session& session, const Format& format, Address address) {
  return format.fromFile && session.ModelloCorrente == u"VELMORA 240" && format.counts[cash] == mostCashForms &&
         mayBeRefused(address);
}

// A register with fewer currencies takes the others of such a file all the same.
bool passes(int result, const Format& file, const Format& ecr) {
  constexpr int moreCashForms = 2;
  return result == moreCashForms && file.counts[cash] == mostCashForms && ecr.counts[cash] >= cashForms;
}

// Two numbers of each set stand at the end of the record.
int storedTotal(int position) {
  constexpr int set = 49;
  constexpr int late = 23;
  constexpr int inOrder = set - 2;
  if (position >= 2 * inOrder)
    return (position - 2 * inOrder) / 2 * set + late + position % 2;
  const int index = position % inOrder;
  return position / inOrder * set + index + (index < late ? 0 : 2);
}

void checkDecimals(Check& check) {
  if (const std::optional<int> value = rules::wholeNumber(check); value && check.isTooHigh(*value))
    check.refuse(Text{843});
}

void checkRounding(Check& check) {
  constexpr std::array steps{0, 4, 5, 9};
  if (const std::optional<int> value = rules::wholeNumber(check);
      value && std::ranges::find(steps, *value) == steps.end())
    check.refuse(Text{843});
}

int mostDecimals(const Session&) {
  return 9;
}

constexpr Rule decimals{checkDecimals, mostDecimals};
constexpr Rule rounding{checkRounding, nullptr, Text{243}};

// clang-format off
constexpr FormatNumber format[] = {
    {{Text{250}}, 1},         // 1 decimals
    {{Text{249}}, 2},         // 2 rounding
    {{Text{60}}, 3},          // 3 description
    {{Text{248}}, 4},         // 4 exchange rate
    {{Text{247}}, 5},         // 5 change: payment type
    {{Text{246}}, 6},         // 6 change: payment form
    {{Text{163}}, 7},         // 7 flags
    {{Text{849}}, 8},         // 8 HALO
    {{Text{850}}, 9},         // 9 LALO
    {{Text{223}, " A"}, 10},  // 10 Info A
    {{Text{223}, " B"}, 11},  // 11 Info B
    {{Text{223}, " C"}, 12},  // 12 Info C
};

constexpr Kept inFile(int number) { return {.number = number, .inFileOnly = true}; }

constexpr Field fields[] = {
    // caption          place  column  kept by    rule, partner, row
    {{Text{250}},       {30, 6},    3, inFile(1), decimals, 0, Row::Currency},       // decimals
    {{Text{249}},       {36, 6},    4, inFile(2), rounding, 0, Row::Currency},       // rounding
    {{Text{60}},        {0, 30},    2, {3},       rules::description},               // description
    {{Text{248}},       {42, 16},   5, inFile(4), rules::amount, 0, Row::Currency},  // exchange rate
    {{Text{247}},       {58, 4},    6, {},        {}, 0, Row::Fixed},                // change: payment type
    {{Text{246}},       {62, 4},    7, {},        {}, 0, Row::Fixed},                // change: payment form
    {{Text{163}},       {66, 8},   13, {7},       rules::flags},                     // flags
    {{Text{153}},       {74, 12},   8, {},        {}, 0, Row::Fixed},                // HALO
    {{Text{154}},       {86, 12},   9, {9}},                                         // LALO
    {{Text{223}, " A"}, {98, 16},  10, {10}},                                        // Info A
    {{Text{223}, " B"}, {114, 16}, 11, {11}},                                        // Info B
    {{Text{223}, " C"}, {130, 16}, 12, {12}},                                        // Info C
};

constexpr TotalNumbers totals[] = {
    {{Text{208}}, 3, true},
    {{Text{145}}, 3},
    {{Text{969}}, 3},
    {{Text{991}}, 3},
    {{Text{992}}},
    {{Text{993}}, 2},
    {{Text{994}}, 2},
    {{Text{860}}, 2},
    {{Text{861}}, 2},
    {{Text{862}}},
    {{Text{863}}},
    {{Text{867}, "L"}, 2},
    {{Text{995}}, 3},
    {{Text{867}, "A"}, 3},
    {{Text{867}, "B"}, 2},
    {{Text{867}, "C"}, 2},
    {{Text{867}, "D"}},
    {{Text{867}, "E"}},
    {{Text{867}, "F"}, 3},
    {{Text{867}, "G"}, 3},
    {{Text{867}, "H"}, 3},
    {{Text{867}, "I"}, 3},
};
// clang-format on

constexpr Caption counts[] = {{Text{988}}};
constexpr Text types[] = {Text{730}, Text{731}, Text{732}, Text{733}, Text{734}, Text{132}, Text{735}, Text{736}};
constexpr int mostTypes = 20;
constexpr Text flags[] = {Text{251}, Text{252}, Text{253}, Text{254}};

constexpr Comparison comparisons[] = {
    {Comparison::What::Count, 0, 1, 1 + mostTypes},
    {Comparison::What::FormatNumber, 4, 23},
    {Comparison::What::FormatNumber, 8, 26},
    {Comparison::What::FormatNumber, 7, 28},
};

constexpr Information information{.numbers = 12, .totals = 14, .counts = 112};
constexpr int recordLength = 220;
static_assert(fillRecord(fields, recordLength) && nameTotals(totals, information));

}  // namespace

constinit const Database payments{
    .number = devices::Database::PAY,
    .transport = Database::Transport::DatabaseTransfer,
    .information = information,
    .file = datafiles::payments,
    .nameInLog = "Forme di Pagamento",
    .window = "DBPagamenti",
    .routines = {.module = "R_DBPagamenti",
                 .download = "TRANSFERDAECR_PAY",
                 .upload = "TRANSFERDAFILE_PAY",
                 .probe = "INFOPAGEMENTIPERCLONING",
                 .information = "INFOPAGAMENTI",
                 .check = "CONTROLLODATIPAY",
                 .load = "LEGGIPAGAMENTOSUFILE",
                 .save = "SCRIVIPAGAMENTISUFILE"},
    .record = Text{245},
    .CodiceChiamante = 4,
    .recordLength = recordLength,
    .structureFile = "DBPaymentStruct.txt",
    .structureNumbers = 12,
    .exchangeFile = "DBPaymentDesc.csv",
    .emptyLines = true,
    .storedTotal = storedTotal,
    .format = format,
    .listedNumbers = 7,
    .amountDigits = 4,
    .totals = totals,
    .wholeTotals = true,
    .counts = counts,
    .types = types,
    .mostTypes = mostTypes,
    .comparisons = comparisons,
    .passes = passes,
    .fields = fields,
    .flags = flags,
    .mayBeRefused = mayBeRefused,
    .isLocked = isLocked,
    .isCurrency = isCurrency,
};

}  // namespace configurator
