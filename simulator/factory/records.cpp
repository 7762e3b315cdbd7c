#include "simulator/factory/records.h"

namespace simulator {
namespace {

// clang-format off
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
// clang-format on

}  // namespace

std::span<const FactoryRecord> factoryRecords() {
  return records;
}

}  // namespace simulator
