#include "simulator/profiles.h"

#include <algorithm>

#include "platform/errors.h"

namespace simulator {
namespace {

using common::Trait;

const std::vector<KeyGroup> keys96 = {{0, 1, 96, {7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 23, 39, 55, 71, 87}}};
const std::vector<KeyGroup> keys48 = {{0, 1, 48, {41}}};
const std::vector<KeyGroup> keys42 = {{0, 1, 42, {37}}};
const std::vector<KeyGroup> functionKeys = {{0, 37, 3}};
const std::vector<KeyGroup> printerKeys = {{2, 221, 24}, {3, 281, 60, {340}}};
const std::vector<KeyGroup> allPrinterKeys = {printerKeys[0], printerKeys[1], {1, 1, 105, {93, 97, 98}}};

const std::vector<int> four = {10, 10, 5, 5};
const std::vector<int> fourReserved = {11, 11, 6, 6};  // the last of each type is the register's own
const std::vector<int> promotions = {5, 4, 3};

// clang-format off
const std::vector<Profile> profiles = {
    // model            identity release    widths      prices, VAT links, text; REP  PIN   PEX    GRM OPE CCI TIK; cash
    {"VELMORA 120",     "V2.30", "",        "19,24",    1, 2, 18,  12,  200,  1000,  0,  0,   0,  0,  6, {3, 5},       {},         functionKeys},
    {"VELMORA 150",     "V1.30", "R2.2.0",  "24,29",    2, 1, 18,  12,  300,  2000,  0, 10,   0,  0,  6, {7, 7, 7, 7}, {},         keys42},
    {"VELMORA 180",     "V1.30", "R2.1.0",  "19,24",    4, 1, 18,  50,  500,  5000, 20, 10,  50, 10,  6, fourReserved, promotions, keys42},
    {"VELMORA 240",     "V1.50", "",        "24,29",    4, 1, 18,  50,  500,  3000, 20,  0,   0,  0, 11, four,         {},         keys96},
    {"VELMORA 310",     "V1.50", "",        "24,29",    4, 1, 18,  50,  500,  3000, 20,  0,   0,  0,  6, four,         {},         keys96},
    {"VELMORA 360",     "V1.20", "",        "36,44,52", 4, 1, 18,  50,  500,  5000, 20, 10,  50, 10,  6, {7, 7, 7, 7}, {6},        keys96},
    {"VELMORA 420",     "V1.30", "R2.1.0",  "24,29",    4, 1, 18,  50,  500,  5000, 20, 10,  50, 10,  6, fourReserved, promotions, keys96},
    {"VELMORA DART",    "V1.10", "",        "24,29",    4, 1, 18,  50,  200,  2000, 20,  0,   0,  0,  6, {1, 1, 1, 1}, {},         keys48},
    {"QLP60F",          "V1.30", "",        "36,44,52", 4, 1, 18,  50,  500,  3000, 20,  0,   0,  0,  6, four,         {},         printerKeys},
    {"QLP60FX",         "V1.30", "",        "36,44,52", 4, 1, 18,  50,  500,  3000, 20,  0,   0,  0,  6, four,         {},         printerKeys},
    {"QLP120FX",        "V1.10", "R2.2.0",  "36,44,52", 4, 1, 18, 250, 1000, 20000, 50, 10, 100, 10,  6, fourReserved, promotions, allPrinterKeys},
    {"VTAP",            "V1.10", "",        "36,44,52", 4, 1, 24, 250, 1000, 50000, 50, 20, 200, 10,  6, fourReserved, promotions, {}},
    {"VELMORA 1800",    "V1.10", "R1.1.0",  "24,29",    4, 1, 24, 250, 1000, 50000, 50, 20, 200, 10,  6, fourReserved, promotions, {}},
    {"VELMORA 4200",    "V1.10", "R1.1.0",  "36,44,52", 4, 1, 24, 250, 1000, 50000, 50, 20, 200, 10,  6, fourReserved, promotions, {}},
    {"VELMORA 4200ITB", "V1.10", "",        "36,44,52", 4, 1, 24, 250, 1000, 50000, 50, 20, 200, 10,  6, fourReserved, promotions, {}},
    {"VELMORA 1800I",   "V1.10", "R1.1.0I", "24,29",    4, 1, 24, 250, 1000, 50000, 50, 20, 200, 10,  6, fourReserved, promotions, {}},
    {"VELMORA 4200I",   "V1.10", "R1.1.0I", "36,44,52", 4, 1, 24, 250, 1000, 50000, 50, 20, 200, 10,  6, fourReserved, promotions, {}},
    {"BREVIX",          "1.20I", "",        "24",       1, 1, 18,  32,  250,     0,  0,  0,   0,  0,  6, {1, 1},       {},         keys96},
    {"ARVO",            "1.00I", "",        "24",       1, 1, 18,  32,  250,     0,  0,  0,   0,  0,  6, {1, 1},       {},         keys96},
    {"KRV PJ",          "1.10I", "",        "25,30,36", 1, 1, 18,  32,  250,     0,  0,  0,   0,  0,  6, {1, 1},       {},         keys96},
    {"KRV EXP",         "1.10I", "",        "25,30,36", 1, 1, 18,  32,  250,     0,  0,  0,   0,  0,  6, {1, 1},       {},         keys96},
    {"KRV EJ",          "1.10I", "",        "36,44,52", 1, 1, 18,  32,  250,     0,  0,  0,   0,  0,  6, {1, 1},       {},         keys96},
};

constexpr FactoryRecord records[] = {
    {32, 0,  0, "REPARTO #",          "DEPARTMENT #",      "*;;;;;4;4"},
    {32, 0,  1, "ALIMENTARI",         "GROCERIES",         "*;;;;;3;4;1"},
    {32, 0,  2, "BEVANDE",            "BEVERAGES",         "*;;;;;4;4;2"},
    {32, 0,  3, "PANE",               "BREAD",             "*;;;;;1;4;1"},
    {32, 0,  4, "ORTOFRUTTA",         "FRUIT AND VEG",     "*;;;;;1;4;1"},
    {32, 0,  5, "MACELLERIA",         "BUTCHER",           "*;;;;;3;4;1"},
    {32, 0,  6, "SALUMI E FORMAGGI",  "DELICATESSEN",      "*;;;;;3;4;1"},
    {32, 0,  7, "SURGELATI",          "FROZEN FOOD",       "*;;;;;3;4;1"},
    {32, 0,  8, "ERBE AROMATICHE",    "FRESH HERBS",       "*;;;;;2;4;1"},
    {32, 0,  9, "IGIENE PERSONA",     "TOILETRIES",        "*;;;;;4;4;3"},
    {32, 0, 10, "PULIZIA CASA",       "CLEANING",          "*;;;;;4;4;3"},
    {32, 0, 11, "CASALINGHI",         "HOUSEHOLD",         "*;;;;;4;4;4"},
    {32, 0, 12, "GIORNALI",           "NEWSPAPERS",        "*;;;;;1;4;4"},

    {37, 0,  0, "GRUPPO #",           "GROUP #",           "*"},
    {37, 0,  1, "ALIMENTARI",         "FOOD",              "*"},
    {37, 0,  2, "BEVANDE",            "DRINKS",            "*"},
    {37, 0,  3, "IGIENE E PULIZIA",   "CARE AND CLEANING", "*"},
    {37, 0,  4, "NON ALIMENTARI",     "NON-FOOD",          "*"},

    {34, 0,  0, "ALIQUOTA #",         "VAT RATE #",        "*;0,00;0"},
    {34, 0,  1, "ALIQUOTA 4%",        "VAT 4%",            "*;4,00;1"},
    {34, 0,  2, "ALIQUOTA 5%",        "VAT 5%",            "*;5,00;1"},
    {34, 0,  3, "ALIQUOTA 10%",       "VAT 10%",           "*;10,00;1"},
    {34, 0,  4, "ALIQUOTA 22%",       "VAT 22%",           "*;22,00;1"},

    {36, 0,  1, "MATTINA",            "MORNING",           "*"},
    {36, 0,  2, "POMERIGGIO",         "AFTERNOON",         "*"},
    {36, 0,  3, "SERA",               "EVENING",           "*"},

    {33, 1,  0, "VALUTA #",           "CURRENCY #",        "2;0;*;0,00;1;1;0"},
    {33, 1,  1, "CONTANTI",           "CASH",              "2;0;*;1,00;1;1;3"},
    {33, 1,  2, "DOLLARO USA",        "US DOLLAR",         "2;0;*;1,08;1;1;0"},
    {33, 1,  3, "STERLINA",           "POUND STERLING",    "2;0;*;0,86;1;1;0"},
    {33, 1,  4, "FRANCO SVIZZERO",    "SWISS FRANC",       "2;0;*;0,95;1;1;0"},
    {33, 2,  0, "ASSEGNI",            "CHEQUES",           "2;0;*;0,00;1;1;0"},
    {33, 3,  0, "CREDITO",            "CREDIT",            "2;0;*;0,00;1;1;0"},
    {33, 4,  0, "CARTA #",            "CARD #",            "2;0;*;0,00;1;1;0"},
    {33, 4,  1, "CARTA DI CREDITO",   "CREDIT CARD",       "2;0;*;0,00;1;1;0"},
    {33, 4,  2, "CARTA DI DEBITO",    "DEBIT CARD",        "2;0;*;0,00;1;1;0"},
    {33, 5,  0, "NON RISCOSSO",       "NOT COLLECTED",     "2;0;*;0,00;1;1;0"},
    {33, 6,  0, "TICKET #",           "TICKET #",          "2;0;*;0,00;1;1;0"},
    {33, 7,  0, "BUONO PASTO",        "MEAL VOUCHER",      "2;0;*;0,00;1;1;0"},
    {33, 8,  0, "BUONO REGALO",       "GIFT VOUCHER",      "2;0;*;0,00;1;1;0"},

    {35, 1,  0, "SCONTO #",           "DISCOUNT #",        "*",         "SC.% #"},
    {35, 1,  1, "SCONTO 5%",          "DISCOUNT 5%",       "*;5,00;1",  "SC. 5%"},
    {35, 1,  2, "SCONTO 10%",         "DISCOUNT 10%",      "*;10,00;1", "SC. 10%"},
    {35, 1,  3, "SCONTO 20%",         "DISCOUNT 20%",      "*;20,00;1", "SC. 20%"},
    {35, 2,  0, "MAGGIORAZIONE #",    "MARK-UP #",         "*",         "MAG.% #"},
    {35, 2,  1, "MAGGIORAZIONE 5%",   "MARK-UP 5%",        "*;5,00;1",  "MAG. 5%"},
    {35, 3,  0, "SCONTO VALORE #",    "AMOUNT OFF #",      "*",         "SC.V. #"},
    {35, 3,  1, "SCONTO 1 EURO",      "1 EURO OFF",        "*;1,00;1",  "1 EURO"},
    {35, 4,  0, "MAGG. VALORE #",     "AMOUNT ADDED #",    "*",         "MAG.V. #"},
    {35, 4,  1, "SERVIZIO 1 EURO",    "SERVICE 1 EURO",    "*;1,00;1",  "SERVIZIO"},

    {30, 0,  1, "ACQUA 0,5 L",        "WATER 0.5 L",       "*;0,50;;;;2"},
    {30, 0,  2, "CAFFE'",             "COFFEE",            "*;1,20;;;;2"},
    {30, 0,  3, "PANINO",             "SANDWICH",          "*;3,50;;;;1"},
    {30, 0,  4, "QUOTIDIANO",         "DAILY PAPER",       "*;1,70;;;;12"},
    {30, 0,  5, "BORSA SPESA",        "SHOPPING BAG",      "*;0,10;;;;11"},

    {31, 1,  0, "SPAGHETTI 500 G",    "SPAGHETTI 500 G",   "8000000000019;*;1,15;;;;1"},
    {31, 1,  0, "PASSATA 700 G",      "TOMATO SAUCE 700G", "8000000000026;*;1,49;;;;1"},
    {31, 1,  0, "ARANCIATA 1,5 L",    "ORANGEADE 1.5 L",   "8000000000033;*;1,35;;;;2"},
    {31, 2,  0, "CARAMELLE",          "SWEETS",            "80000013;*;0,90;;;;1"},

    {38, 0,  0, "OPERATORE #",        "OPERATOR #",        "*;----;2;2"},
    {38, 0,  1, "TITOLARE",           "OWNER",             "*;----;2;0"},
    {38, 0,  2, "CASSA 1",            "TILL 1",            "*;0002;3;1"},

    {39, 0,  0, "CLIENTE #",          "CUSTOMER #",        "*;;;;1;1;1;1;1"},
    {39, 0,  1, "BAR CENTRALE",       "CENTRAL CAFE",      "*;PIAZZA ROMA 1;01234567890;500,00;1;1;1;1;1;0;;;;;12,50;020124;150324;118;0;7;0,00"},
    {39, 0,  2, "SCUOLA MATERNA",     "NURSERY SCHOOL",    "*;VIA VERDI 12;;200,00;1;1;1;1;1;0"},

    {40, 0,  0, "PROMOZIONE #",       "PROMOTION #",       "*"},
    {40, 1,  1, "PRENDI 3 PAGHI 2",   "3 FOR 2",           "*;;;;1;3;2"},
    {40, 2,  1, "2 PEZZI MENO 10%",   "2 ITEMS 10% OFF",   "*;;;;1;2;1;10"},

    {41, 0,  0, "TICKET #",           "TICKET #",          "*;#;5,00;1"},
    {41, 0,  1, "TICKET 5,29",        "TICKET 5.29",       "*;1;5,29;1"},
    {41, 0,  2, "TICKET 7,00",        "TICKET 7.00",       "*;2;7,00;1"},
    {41, 0,  3, "TICKET 4,00",        "TICKET 4.00",       "*;1;4,00;1"},
    {41, 0,  4, "TICKET 8,00",        "TICKET 8.00",       "*;2;8,00;1"},

    {43, 0,  1, "ALIMENTARI",         "GROCERIES",         "0;;*;1;1;FFFFFF;000000;1;1;1"},
    {43, 0,  2, "BEVANDE",            "BEVERAGES",         "0;;*;1;1;FFFFFF;000000;2;2;2"},
    {43, 0,  3, "SPAGHETTI 500 G",    "SPAGHETTI 500 G",   "1;8000000000019;*;2;1;FFFFFF;000000;3;1;1"},

    {44, 0,  1, "CONTANTI",           "CASH",              "9;PAY_1_1;*;11;1;2E7D32;FFFFFF;#;255;0;;3"},
    {44, 0,  2, "CARTA DI CREDITO",   "CREDIT CARD",       "9;PAY_5_1;*;14;1;A5D6A7;000000;#;255;0;;0"},
    {44, 0,  3, "SCONTO",             "DISCOUNT",          "8;AF_ScontoBtn;*;10;1;FFE082;000000;#;255;0;;0"},
    {44, 0,  4, "APRI CASSETTO",      "OPEN DRAWER",       "8;AF_ApriCassettoBtn;*;13;1;FFE082;000000;#;255;0;;0"},
    {44, 0,  5, "ALIMENTARI",         "GROCERIES",         "10;1;*;1;1;1565C0;FFFFFF;#;255;0;;1"},
    {44, 0,  6, "BEVANDE",            "BEVERAGES",         "10;2;*;3;1;90CAF9;000000;#;255;0;;0"},
    {44, 0,  7, "PANE",               "BREAD",             "10;3;*;4;1;FFCC80;000000;#;255;0;;0"},
    {44, 0,  8, "ORTOFRUTTA",         "FRUIT AND VEG",     "10;4;*;5;1;C5E1A5;000000;#;255;0;;2"},
    {44, 0,  9, "MACELLERIA",         "BUTCHER",           "10;5;*;6;1;EF9A9A;000000;#;255;0;;0"},
    {44, 0, 10, "SALUMI E FORMAGGI",  "DELICATESSEN",      "10;6;*;7;1;F8BBD0;000000;#;255;0;;0"},
    {44, 0, 11, "SURGELATI",          "FROZEN FOOD",       "10;7;*;8;1;B2EBF2;000000;#;255;0;;0"},
    {44, 0, 12, "IGIENE PERSONA",     "TOILETRIES",        "10;9;*;1;2;D1C4E9;000000;#;255;0;;0"},
    {44, 0, 13, "PULIZIA CASA",       "CLEANING",          "10;10;*;2;2;D1C4E9;000000;#;255;0;;0"},
    {44, 0, 14, "CASALINGHI",         "HOUSEHOLD",         "10;11;*;3;2;D1C4E9;000000;#;255;0;;0"},
    {44, 0, 15, "GIORNALI",           "NEWSPAPERS",        "10;12;*;4;2;CFD8DC;000000;#;255;0;;0"},
    {44, 0, 16, "SPAGHETTI 500 G",    "SPAGHETTI 500 G",   "1;8000000000019;*;5;2;FFF9C4;000000;#;255;0;;0"},
    {44, 0, 17, "PASSATA 700 G",      "TOMATO SAUCE 700G", "1;8000000000026;*;6;2;FFF9C4;000000;#;255;0;;0"},
    {44, 0, 18, "ARANCIATA 1,5 L",    "ORANGEADE 1.5 L",   "1;8000000000033;*;7;2;FFF9C4;000000;#;255;0;;0"},
};

struct KeyFunction {
  int function;
  int parameter = 0;
};

constexpr KeyFunction mainKeys[] = {
    {27}, {25}, {96},                                // clear, void, correction
    {55}, {56}, {57}, {52}, {53}, {54}, {49}, {50}, {51}, {48}, {28}, {44},  // 7 to 9, 4 to 6, 1 to 3, 0, 00, decimal sign
    {149}, {84, 1}, {82, 1}, {86, 1}, {90, 1}, {80, 1},  // subtotal, credit, cheque, card, ticket, cash
};
constexpr KeyFunction shiftKeys[] = {
    {122}, {123}, {124}, {125}, {145},               // discounts, mark-ups, returned goods
    {97}, {105}, {99}, {100}, {102},                 // cancelled receipt, drawer, paid in, taken out, copy
    {154}, {155}, {94, 1}, {115, 1}, {115, 2}, {115, 3},  // receipt, invoice, currency, PLUs
};

// The printers that have more than 29 characters on a line, or more than two fonts.
const struct {
  const char* model;
  int longestLine, fonts;
} largerPrinters[] = {
    {"VELMORA 360", 52, 3},  {"QLP60F", 52, 3},        {"QLP60FX", 52, 3},         {"QLP120FX", 52, 3},      {"VTAP", 52, 3},
    {"VELMORA 4200", 52, 3}, {"VELMORA 4200I", 52, 3}, {"VELMORA 4200ITB", 52, 3}, {"VELMORA 1800I", 29, 3}, {"VELMORA DART", 29, 4},
};

// Maxima that are the printer's.
constexpr int longestLine = -1;
constexpr int lastFont = -2;

// What a model lacks although others of its family have it.
const struct {
  const char* model;
  int first;  // of a row of the parameters
} lackingTexts[] = {
    {"VELMORA DART", 148},  // RAEE
    {"VELMORA 310", 157},   // additional header lines
};

// A later line replaces what an earlier one says of the same identifier.
constexpr FactoryParameter parameters[] = {
    {"flag",       1,   250, "0", 0, 1},
    {"flag",      11,    12, "1|0", 0, 1},
    {"flag",      13,    52, "1|1|0", 0, 1},
    {"flag",      53,    55, "0|0|1", 0, 1},
    {"flag",      59,    69, "1|1|0|0|1|0", 0, 1},
    {"flag",      70,   109, "0|1|0|0|1|1|0", 0, 1},
    {"flag",     116,   127, "0|1|1|0|0", 0, 1},
    {"flag",     134,   137, "1|1|0|1", 0, 1},
    {"flag",     200,   241, "1|0|0", 0, 1},
    {"flag",     113,   115, "1", 0, 1, Trait::Extended},
    {"flag",     128,   128, "1", 0, 1, Trait::ClosingStep},

    {"number",     1,     1, "1", 1, 20},
    {"number",     2,     5, "0", 0, 1},
    {"number",    10,    13, "0", 0, lastFont},
    {"number",    18,    18, "1", 0, 2},
    {"number",    19,    19, "1", 1, 10},
    {"number",    21,    29, "1", 1, 20},
    {"number",    30,    65, "0", 0, 1},
    {"number",   102,   137, "0", 0, lastFont},
    {"number",   174,   182, "1", 0, 2},
    {"number",   183,   191, "1", 1, 10},
    {"number",   193,   193, "2", 0, 9, 0, true},
    {"number",   195,   195, "0", 0, 9},
    {"number",   196,   215, "0", 0, 9},
    {"number",   216,   235, "0", 0, 1},
    {"number",   236,   255, "0", 0, lastFont},
    {"number",   256,   275, "1", 0, 2},
    {"number",   276,   295, "0", 0, 9},
    {"number",   296,   315, "0", 0, 1},
    {"number",   316,   335, "0", 0, lastFont},
    {"number",   336,   355, "1", 0, 2},
    {"number",   356,   356, "50", 0, 200},
    {"number",   357,   358, "2|0", 0, 2},
    {"number",   359,   360, "2", 0, 3},
    {"number",   361,   363, "0", 0, 1},
    {"number",   364,   369, "1|0|90|30|60|120", 0, 999},
    {"number",   370,   434, "0", 0, 9},
    {"number",   475,   482, "3|40|0|0|1|66|4|2", 0, 99},
    {"number",   483,   492, "0", 0, 9},
    {"number",   493,   502, "0", 0, 1},
    {"number",   503,   512, "0", 0, lastFont},
    {"number",   513,   522, "1", 0, 2},
    {"number",   524,   524, "2", 0, 9},
    {"number",   526,   537, "0", 0, 9, Trait::Touch},
    {"number",   539,   544, "2|0|1|3|0|1", 0, 3},
    {"number",   541,   541, "1", 0, 1},
    {"number",   545,   564, "0|1|2", 0, 3},
    {"number", 10158, 10158, "0", 0, 3, Trait::Touch},
    {"number", 10160, 10160, "14", 0, 14, Trait::Touch},
    {"number", 10161, 10161, "1", 0, 4},
    {"number", 10161, 10161, "0", 0, 4, Trait::International},
    {"number", 10171, 10270, "2", 0, 7, Trait::ParameterTables},

    {"text",       1,     4, "", 0, 24},
    {"text",       9,    44, "", 0, 24},
    {"text",      81,    81, "CONTANTI", 0, 18},
    {"text",      82,    82, "ALIMENTARI ESEMPIO", 0, longestLine},
    {"text",      83,    83, "VIA ROMA 1", 0, longestLine},
    {"text",      84,    84, "20100 MILANO", 0, longestLine},
    {"text",      85,    87, "", 0, longestLine},
    {"text",      88,    88, "P.IVA 01234567890", 0, longestLine},
    {"text",      89,    96, "", 0, longestLine, Trait::Touch},
    {"text",     102,   102, "GRAZIE E ARRIVEDERCI", 0, longestLine},
    {"text",     103,   107, "", 0, longestLine},
    {"text",     122,   122, "BONIFICO", 0, 18},
    {"text",      81,    81, "CASH", 0, 18, Trait::International},
    {"text",      82,    82, "EXAMPLE FOODS", 0, longestLine, Trait::International},
    {"text",      83,    83, "1 HIGH STREET", 0, longestLine, Trait::International},
    {"text",      84,    84, "LONDON", 0, longestLine, Trait::International},
    {"text",      88,    88, "VAT NO. 123456789", 0, longestLine, Trait::International},
    {"text",     102,   102, "THANK YOU, GOODBYE", 0, longestLine, Trait::International},
    {"text",     122,   122, "BANK TRANSFER", 0, 18, Trait::International},
    {"text",     123,   137, "", 0, longestLine},
    {"text",     148,   153, "RAEE", 0, 24},
    {"text",     157,   164, "", 0, longestLine},
    {"text",     167,   169, "", 0, longestLine, Trait::Touch},
    {"text",     170,   179, "", 0, 24},
    {"text",   10105, 10118, "", 0, 38, Trait::Touch},
    {"text",   10105, 10109, "AF_AnnullaScontrinoBtn|AF_ScontoBtn|AF_OperatoreBtn|AF_RapportiBtn|AF_ConfigBtn", 0, 38, Trait::Touch},
    {"text",   10201, 10300, "0", 0, 42, Trait::ParameterTables},
    {"text",   10201, 10201, "01T1", 0, 42, Trait::ParameterTables},
    {"text",   10202, 10202, "01VERANDA", 0, 42, Trait::ParameterTables},
    {"text",   10203, 10203, "02TERRAZZA", 0, 42, Trait::ParameterTables},
    {"text",   10401, 10450, "", 0, 38, Trait::ParameterTables},
    {"text",   10401, 10401, "0011EXTRA", 0, 38, Trait::ParameterTables},

    {"register",   1,    49, "0", 0, 8},
    {"register",   1,     4, "500|0|0|10", 0, 8},
    {"register",   2,     3, "12|3", 0, 6},
    {"date",       1,    50, "0101", 0, 0},
    {"date",       1,     9, "1512|2712|0702|1502|0103|1303|2003|0105|1507", 0, 0},  // the holidays' first days
    {"date",      10,    18, "2612|0601|1402|2802|0803|1903|2504|1405|3108", 0, 0},  // and their last

    // What the register says of itself.
    {"machine",    7,     7, "7", 0, 0},
    {"machine",    7,     7, "15", 0, 0, Trait::Touch},
    {"machine",    6,     6, "ITALIA", 0, 0},
    {"machine",    6,     6, "INTERNATIONAL", 0, 0, Trait::International},
    {"machine",   18,    18, "1", 0, 0},
    {"machine",   23,    23, "0", 0, 0},
};
// clang-format on

constexpr int digits = 8;  // of an amount

// Fields by the format number that tells whether the register has them, and how long they are.
constexpr Field title(int length) {
  return {Content::Text, length};  // records are named even where the format tells no length
}
constexpr Field text(int length) {
  return {Content::Text, length, length};
}
constexpr Field label(int presence) {
  return {Content::Text, 0, presence};
}
constexpr Field number(int presence) {
  return {Content::Number, 0, presence};
}
constexpr Field amount(int length) {
  return {Content::Amount, length, length};
}
constexpr Field flags(int presence) {
  return {Content::Flags, 0, presence};
}
constexpr Field price(int which) {
  return {Content::Amount, 4, 2, which};  // one number tells how many there are, another their digits
}
constexpr Field kept = {Content::Text};

}  // namespace

const Profile& findProfile(const QString& model) {
  const auto found = std::find_if(profiles.begin(), profiles.end(), [&model](const Profile& profile) {
    return model == QLatin1StringView(profile.model);
  });
  if (found == profiles.end())
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  return *found;
}

std::span<const FactoryRecord> factoryRecords() {
  return records;
}

std::vector<FactoryParameter> factoryParameters(const Profile& profile) {
  const auto isIts = [&profile](const auto& row) { return qstrcmp(row.model, profile.model) == 0; };
  const auto* const larger = std::ranges::find_if(largerPrinters, isIts);
  const bool isLarger = larger != std::end(largerPrinters);
  std::vector<FactoryParameter> found;
  for (FactoryParameter range : parameters) {
    if (range.maximum == longestLine)
      range.maximum = isLarger ? larger->longestLine : 29;
    else if (range.maximum == lastFont)
      range.maximum = isLarger ? larger->fonts - 1 : 1;
    const auto isLacking = [&](const auto& row) { return isIts(row) && row.first == range.first; };
    if (qstrcmp(range.kind, "text") != 0 || std::ranges::none_of(lackingTexts, isLacking))
      found.push_back(range);
  }
  return found;
}

QString factoryKeys(int layer, int departments) {
  std::vector<KeyFunction> keys(layer == 1 ? std::begin(mainKeys) : std::begin(shiftKeys),
                                layer == 1 ? std::end(mainKeys) : std::end(shiftKeys));
  constexpr int department = 113;
  for (int number = 1; layer == 1 && number <= departments; ++number)
    keys.push_back({department, number});
  QString text;
  for (const KeyFunction& key : keys)
    text += QStringLiteral("%1%2").arg(key.parameter, 2, 16, QChar(u'0')).arg(key.function, 2, 16, QChar(u'0'));
  return text.toUpper();
}

std::vector<Layout> layouts(const Profile& profile, const common::RegisterModel& model) {
  const FormatNumber prices{profile.prices, 1, 4};
  const FormatNumber length{profile.textLength, 0, 24};
  const bool isYounger = model.has(Trait::FormatQuery) || model.has(Trait::ExtendedCharacters);
  const FormatNumber discountLength = isYounger ? length : FormatNumber{8};
  const FormatNumber groups{profile.groups > 0};
  const FormatNumber promotional{!profile.promotions.empty()};
  const FormatNumber services{profile.vatLinks > 1};
  const FormatNumber recycling{model.has(Trait::International) ? 0 : 6};
  const FormatNumber stock{model.has(Trait::International) ? 6 : 0};
  const FormatNumber adjusted{model.has(Trait::FormatQuery)};
  const FormatNumber yes{1};
  const FormatNumber no{0};
  const FormatNumber money{digits};
  const FormatNumber decimals{2};
  const FormatNumber bits{8};  // of the flags
  const int touchKeys = model.has(Trait::TouchKeyTable) ? 300 : 0;
  const int accessKeys = model.has(Trait::Touch) ? 120 : 0;

  // Internal and bar-code PLUs differ in how they are found, not in what they hold.
  const std::vector<FormatNumber> pluFormat{decimals,    prices,   length,   money,    yes,         yes,
                                            promotional, bits,     money,    money,    promotional, recycling,
                                            stock,       adjusted, adjusted, adjusted, adjusted};
  const std::vector<Field> pluFields{title(3),   price(1),   price(2),   price(3),   price(4),   number(5),
                                     number(6),  number(7),  flags(8),   amount(9),  amount(10), number(11),
                                     amount(12), number(13), number(14), number(15), number(16), number(17)};

  return {
      {.database = 30,
       .name = "PIN",
       .formatItem = 2,
       .format = pluFormat,
       .informed = 12,
       .totalSets = {32, 32},
       .records = {profile.internalPlus},
       .mostRecords = 2000,
       .fields = pluFields,
       .transferred = 13},
      {.database = 31,
       .name = "PEX",
       .format = pluFormat,
       .informed = 12,
       .totalSets = {32, 32},
       .records = {profile.barCodePlus},
       .byCode = true,
       .fields = pluFields,
       .transferred = 13,
       .optionalField = 13},
      {.database = 32,
       .name = "REP",
       .formatItem = 1,
       .format = {decimals, prices, length, money, yes, services, groups, bits, money, money, promotional, promotional,
                  recycling, stock, adjusted, adjusted, adjusted, adjusted},
       .informed = 14,
       .totalSets = {46, 46},
       .records = {profile.departments},
       .mostRecords = 250,
       .fields = {title(3), price(1), price(2), price(3), price(4), number(5), number(6), number(7), flags(8),
                  amount(9), amount(10), number(11), number(12), amount(13), number(14), number(15), number(16),
                  number(17), number(18)},
       .transferred = 14,
       .optionalField = 14},
      {.database = 33,
       .name = "PAY",
       .formatItem = 3,
       .format = {yes, yes, length, {6}, yes, yes, {4}, money, money, no, no, no},
       .informed = 12,
       .totalSets = {49, 49},
       .records = {profile.cash, 1, 1, 5, 1, 10, 1, 1},
       .typesInformed = 20,
       .fields = {number(1), number(2), title(3), amount(4), number(5), number(6), flags(7), amount(8), amount(9),
                  text(10), text(11), text(12)},
       .transferred = 12},
      {.database = 34,
       .name = "IVA",
       .formatItem = 8,
       .format = {decimals, length, {4}, yes, no, no},
       .informed = 6,
       .totalSets = {15, 15},
       .records = {9},
       .fields = {title(2), amount(3), flags(4), text(5), text(6)},
       .transferred = 5},
      {.database = 35,
       .name = "SCM",
       .formatItem = 6,
       .format = {decimals, discountLength, money, {4}, no, no},
       .informed = 6,
       .totalSets = {8, 8},
       .records = profile.adjustments,
       .typesInformed = 12,
       .mostRecords = 20,
       .fields = {title(2), amount(3), flags(4), text(5), text(6)},
       .transferred = 5},
      {.database = 36,
       .name = "ORA",
       .format = {no, length, {4}, no},
       .informed = 4,
       .totalSets = {4, 4},
       .records = {3},
       .fields = {title(2), flags(3), text(4)},
       .transferred = 3},
      {.database = 37,
       .name = "GRM",
       .formatItem = 7,
       .format = {no, length, {4}, no},
       .informed = 4,
       .totalSets = {3, 3},
       .records = {profile.groups},
       .mostRecords = 99,
       .fields = {title(2), flags(3), text(4)},
       .transferred = 3},
      {.database = 38,
       .name = "OPE",
       .formatItem = 4,
       .format = {no, length, {4}, {16}, yes, yes, yes, yes, yes},
       .totalSets = {54, 54},
       .records = {profile.operators},
       .mostRecords = 99,
       .fields = {title(2), text(3), flags(4), number(5), number(6), number(7), number(8), number(9)}},
      {.database = 39,
       .name = "CCI",
       .formatItem = 10,
       .format = {no, length, yes, {16}, money, yes, yes, yes, yes, yes, bits, yes, yes, yes, no},
       .totalSets = {26, 26, 8},
       .records = {profile.accounts},
       .mostRecords = 500,
       .fields = {title(2), label(3), text(4), amount(5), number(6), number(7), number(8), number(9), number(10),
                  flags(11), label(12), label(13), label(14), label(15)},
       .account = {{Content::Amount}, kept, kept, kept, kept, kept, {Content::Amount}, kept}},
      {.database = 40,
       .name = "PRM",
       .formatItem = 5,
       .format = {{0, 0, 3}, length, yes, yes, yes, bits, yes, yes, yes, yes,
                  yes,       yes,    yes, yes, yes, yes,  no,  no,  no,  no},
       .totalSets = {10, 10},
       .records = profile.promotions,
       .typesInformed = 20,
       .fields = {title(2),  label(3),   label(4),   label(5),   flags(6),   number(7),  number(8),
                  number(9), number(10), number(11), number(12), number(13), number(14), label(15),
                  label(16), kept,       kept,       kept,       kept,       kept,       kept}},
      {.database = 41,
       .name = "TIK",
       .format = {no, length, yes, {6}, {4}, {16}, {16}, no, no},
       .totalSets = {28, 28},
       .records = {profile.tickets},
       .fields = {title(2), number(3), amount(4), flags(5), text(6), text(7), text(8), text(9)}},
      {.database = 43,
       .name = "PIA",
       .formatItem = 11,
       .format = {yes, yes, length, yes, yes, yes, yes, yes, yes, yes, length, no, no, no, no},
       .totalSets = {0, 0},
       .records = {accessKeys},
       .mostRecords = 500,
       .fields = {number(1), label(2), title(3), number(4), number(5), label(6), label(7), number(8), number(9),
                  number(10), text(11), kept, kept, kept, kept}},
      {.database = 44,
       .name = "TAS",
       .formatItem = 12,
       .format = {yes, yes, length, yes, yes, yes, yes, yes, yes, yes, length, yes, yes, no, no, no, no},
       .totalSets = {0, 0},
       .records = {touchKeys},
       .mostRecords = 1100,
       .fields = {number(1), label(2), title(3), number(4), number(5), label(6), label(7), number(8), number(9),
                  number(10), text(11), number(12), number(13), kept, kept, kept}},
  };
}

}  // namespace simulator
