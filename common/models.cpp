#include "common/models.h"

#include <algorithm>
#include <array>

namespace common {
namespace {

// What the models of a family share.
constexpr quint32 everyModel = MerchandiseGroups | ReaderConnection;
constexpr quint32 customerModel = everyModel | Extended | CustomerDatabases;
constexpr quint32 formattedModel = customerModel | FormatQuery;
constexpr quint32 lateModel = formattedModel | ReleaseAsked | ClosingStep | ExtendedCharacters;
constexpr quint32 touchModel = formattedModel | Touch | ClosingStep;
constexpr quint32 touchItalian =
    touchModel | TouchKeyTable | ReleaseAsked | ExtendedCharacters | ExternalLink | PenDrive | ParameterTables;
constexpr quint32 touchInternational = touchModel | TouchKeyTable | ReleaseAsked | International;

constexpr Printer smallPrinter{320, 384, "19,24", "24,29"};
constexpr Printer largePrinter{400, 576, "25,30,36", "36,44,52"};

constexpr Printer withoutJournal(Printer printer) {
  printer.receiptOnly = true;
  return printer;
}

constexpr Screen smallScreen{.accessKeys = 16, .accessColumns = 4, .positions = 16, .pageNames = 14};

constexpr int noConfigurations = -1;  // these rows stand last

constexpr std::array<RegisterModel, 22> models{{
    {"VELMORA 120", "KRV 2020", 1, MachineFlag18, smallPrinter},
    {"VELMORA 150", "QZV150", 9, ReaderConnection | Extended | ReleaseAsked | ClosingStep | ExtendedCharacters, {384}},
    {"VELMORA 180", "QZV180", 7, lateModel | KeepsAccounts, smallPrinter},
    {"VELMORA 240", "KRV 2090", 0, everyModel, {384}},
    {"VELMORA 310", "KRV 2090 EJ", 2, everyModel, {384}},
    {"VELMORA 360", "KRV 3050", 3, customerModel | KeepsAccounts, withoutJournal(largePrinter)},
    {"VELMORA 420", "QZV310", 6, lateModel, {384}},
    {"VELMORA DART", "KRV ORBEL", 5, everyModel, {552}},
    {"QLP60F", "QLP60F", 4, everyModel | FiscalPrinter | TwoNames, withoutJournal(largePrinter)},
    {"QLP60FX", "QLP60FX", 4, everyModel | FiscalPrinter | TwoNames, withoutJournal(largePrinter)},
    {"QLP120FX", "QLP120", 8, lateModel | FiscalPrinter, largePrinter},
    {"VTAP", "VTAP", 10, touchModel, largePrinter},
    {"VELMORA 1800", "KRV1800", 11, touchItalian, smallPrinter, smallScreen},
    {"VELMORA 4200", "KRV4100", 10, touchItalian | TakesParameters, largePrinter},
    {"VELMORA 4200ITB", "VELMORA 4200ITB", 14, touchModel | TouchKeyTable},
    {"VELMORA 1800I", "KRV1800", 13, touchInternational, smallPrinter, smallScreen},
    {"VELMORA 4200I", "KRV4100", 12, touchInternational | ParameterTables | TakesParameters, largePrinter},
    {"BREVIX", "BREVIX", noConfigurations, 0, {288}},
    {"ARVO", "ARVO", noConfigurations, 0, {288}},
    {"KRV PJ", "KRV PJ", noConfigurations, 0, {400}},
    {"KRV EXP", "KRV EXP", noConfigurations, 0, {400}},
    {"KRV EJ", "KRV EJ", noConfigurations, 0, withoutJournal({576})},
}};

const RegisterModel* find(std::span<const RegisterModel> among, QStringView name) {
  const auto found =
      std::ranges::find_if(among, [name](const RegisterModel& model) { return name == QLatin1StringView(model.name); });
  return found == among.end() ? nullptr : &*found;
}

}  // namespace

QString RegisterModel::title() const {
  return has(TwoNames) ? QStringLiteral("QLP60 Fiscale") : QString::fromLatin1(name);
}

std::span<const RegisterModel> machines() {
  return models;
}

const RegisterModel* findMachine(QStringView name) {
  return find(machines(), name);
}

std::span<const RegisterModel> registerModels() {
  return {models.begin(), std::ranges::find(models, noConfigurations, &RegisterModel::code)};
}

const RegisterModel* findModel(QStringView name) {
  return find(registerModels(), name);
}

bool modelHas(QStringView name, Trait trait) {
  const RegisterModel* const model = findModel(name);
  return model != nullptr && model->has(trait);
}

}  // namespace common
