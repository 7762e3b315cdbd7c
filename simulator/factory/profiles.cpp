#include "simulator/factory/profiles.h"

#include <algorithm>

#include "platform/errors.h"

namespace simulator {
namespace {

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
const std::vector<Profile> profileTable = {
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
// clang-format on

}  // namespace

std::span<const Profile> profiles() {
  return profileTable;
}

const Profile& findProfile(const QString& model) {
  const auto it = std::ranges::find_if(
      profileTable, [&model](const Profile& profile) { return model == QLatin1StringView(profile.model); });
  if (it == profileTable.end()) {
    qWarning("%s needs a row in simulator/factory/profiles.cpp", qPrintable(model));
    throw platform::RunTimeError(platform::ErrorNumber::InvalidCall);
  }
  return *it;
}

}  // namespace simulator
