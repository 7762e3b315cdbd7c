#include "common/models.h"

#include <algorithm>
#include <array>

namespace common {
namespace {

// Traits that the models of a family share.
constexpr quint32 withOperators = Operators | ReservedDiscounts | PromotionQuery;
constexpr quint32 smallModel = ReaderConnection | withOperators | ReportsRelease | EndOfWorkStep | ExtendedCharacters;
constexpr quint32 everyModel = MerchandiseGroups | ReaderConnection;
constexpr quint32 customerModel = everyModel | withOperators | CustomerDatabases;
constexpr quint32 formattedModel = customerModel | FormatQuery;
constexpr quint32 lateModel = formattedModel | ReportsRelease | EndOfWorkStep | ExtendedCharacters;
constexpr quint32 touchModel = formattedModel | Touch | EndOfWorkStep;
constexpr quint32 touchItalian =
    touchModel | TouchKeyTable | ReportsRelease | ExtendedCharacters | ExternalLink | PenDrive | ParameterTables;
constexpr quint32 touchInternational = touchModel | TouchKeyTable | ReportsRelease | International;

constexpr Printer smallPrinter{320, 384, "19,24", "24,29"};
constexpr Printer largePrinter{400, 576, "25,30,36", "36,44,52"};

constexpr Printer withoutJournal(Printer printer) {
  printer.isReceiptOnly = true;
  return printer;
}

constexpr Screen smallScreen{
    .accessKeyCount = 16, .accessKeyColumnCount = 4, .positionCount = 16, .additionalKeyCount = 14};

constexpr int toolsOnly = -1;  // code of the models without configurations, whose rows must be the last

// clang-format off
constexpr std::array<RegisterModel, 22> models{{
    // name             name in files      board                             code       default suffix      traits, printer, screen
    {"VELMORA 120",     "Velmora 120",     {"KRV 2020", 2.3},                 1,         "2020_R100_v04E",   TwoVariants, smallPrinter},
    {"VELMORA 150",     "Velmora 150",     {"QZV150"},                        9,         "V150",             smallModel, {384}},
    {"VELMORA 180",     "Velmora 180",     {"QZV180"},                        7,         "V180",             lateModel | AccountsDownloadOnly, smallPrinter},
    {"VELMORA 240",     "Velmora 240",     {"KRV 2090", 1.4},                 0,         "2090_R120_v002",   everyModel | AdditionalPlu | FixedPluFormat, {384}},
    {"VELMORA 310",     "Velmora 310",     {"KRV 2090 EJ"},                   2,         "2090EJ_R100_v07D", everyModel, {384}},
    {"VELMORA 360",     "Velmora 360",     {"KRV 3050", 0, "KRV 3050 EJ"},    3,         "3050EJ",           customerModel | AccountsDownloadOnly, withoutJournal(largePrinter)},
    {"VELMORA 420",     "Velmora 420",     {"QZV310"},                        6,         "V420",             lateModel, {384}},
    {"VELMORA DART",    "Velmora Dart",    {"KRV ORBEL", 0, "KRV 2090 EJ B"}, 5,         "VDART",            everyModel, {552}},
    {"QLP60F",          "QLP60F",          {"QLP60F"},                        4,         "QLP60F",           everyModel | FiscalPrinter | TwoNames, withoutJournal(largePrinter)},
    {"QLP60FX",         "QLP60FX",         {"QLP60FX"},                       4,         "QLP60F",           everyModel | FiscalPrinter | TwoNames, withoutJournal(largePrinter)},
    {"QLP120FX",        "QLP120FX",        {"QLP120"},                        8,         "QLP120FX",         lateModel | FiscalPrinter, largePrinter},
    {"VTAP",            "VTAP",            {"VTAP"},                          10,        "VTAP",             touchModel, largePrinter},
    {"VELMORA 1800",    "VELMORA 1800",    {"KRV1800"},                       11,        "V1800",            touchItalian, smallPrinter, smallScreen},
    {"VELMORA 4200",    "VELMORA 4200",    {"KRV4100"},                       10,        "V4100",            touchItalian | AcceptsParameterTables, largePrinter},
    {"VELMORA 4200ITB", "VELMORA 4200ITB", {"VELMORA 4200ITB"},               14,        nullptr,            touchModel | TouchKeyTable},
    {"VELMORA 1800I",   "VELMORA 1800I",   {"KRV1800"},                       13,        "V1800",            touchInternational, smallPrinter, smallScreen},
    {"VELMORA 4200I",   "VELMORA 4200I",   {"KRV4100"},                       12,        "V4100",            touchInternational | ParameterTables | AcceptsParameterTables, largePrinter},
    {"BREVIX",          "BREVIX",          {"BREVIX"},                        toolsOnly, nullptr,            AdditionalPlu, {288}},
    {"ARVO",            "ARVO",            {"ARVO"},                          toolsOnly, nullptr,            0, {288}},
    {"KRV PJ",          "KRV PJ",          {"KRV PJ"},                        toolsOnly, nullptr,            0, {400}},
    {"KRV EXP",         "KRV EXP",         {"KRV EXP"},                       toolsOnly, nullptr,            0, {400}},
    {"KRV EJ",          "KRV EJ",          {"KRV EJ"},                        toolsOnly, nullptr,            0, withoutJournal({576})},
}};
// clang-format on

}  // namespace

QString RegisterModel::title() const {
  return has(TwoNames) ? QStringLiteral("QLP60 Fiscale") : QString::fromLatin1(name);
}

const RegisterModel* findModel(QStringView name) {
  const auto it = std::ranges::find_if(
      models, [name](const RegisterModel& model) { return name == QLatin1StringView(model.name); });
  return it == models.end() ? nullptr : &*it;
}

bool modelHas(QStringView name, Trait trait) {
  const RegisterModel* const model = findModel(name);
  return model != nullptr && model->has(trait);
}

std::span<const RegisterModel> allModels() {
  return models;
}

std::span<const RegisterModel> configurableModels() {
  return {models.begin(), std::ranges::find(models, toolsOnly, &RegisterModel::code)};
}

}  // namespace common
