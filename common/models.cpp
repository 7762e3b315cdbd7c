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

constexpr std::array<RegisterModel, 17> models{{
    {"VELMORA 120", "KRV 2020", 1, MachineFlag18},
    {"VELMORA 150", "QZV150", 9, ReaderConnection | Extended | ReleaseAsked | ClosingStep | ExtendedCharacters},
    {"VELMORA 180", "QZV180", 7, lateModel},
    {"VELMORA 240", "KRV 2090", 0, everyModel},
    {"VELMORA 310", "KRV 2090 EJ", 2, everyModel},
    {"VELMORA 360", "KRV 3050", 3, customerModel},
    {"VELMORA 420", "QZV310", 6, lateModel},
    {"VELMORA DART", "KRV ORBEL", 5, everyModel},
    {"QLP60F", "QLP60F", 4, everyModel | TwoNames},
    {"QLP60FX", "QLP60FX", 4, everyModel | TwoNames},
    {"QLP120FX", "QLP120", 8, lateModel},
    {"VTAP", "VTAP", 10, touchModel},
    {"VELMORA 1800", "KRV1800", 11, touchItalian},
    {"VELMORA 4200", "KRV4100", 10, touchItalian | TakesParameters},
    {"VELMORA 4200ITB", "VELMORA 4200ITB", 14, touchModel | TouchKeyTable},
    {"VELMORA 1800I", "KRV1800", 13, touchInternational},
    {"VELMORA 4200I", "KRV4100", 12, touchInternational | ParameterTables | TakesParameters},
}};

}  // namespace

QString RegisterModel::title() const {
  return has(TwoNames) ? QStringLiteral("QLP60 Fiscale") : QString::fromLatin1(name);
}

std::span<const RegisterModel> registerModels() {
  return models;
}

const RegisterModel* findModel(QStringView name) {
  const auto found = std::find_if(models.begin(), models.end(),
                                  [name](const RegisterModel& model) { return name == QLatin1StringView(model.name); });
  return found == models.end() ? nullptr : &*found;
}

bool modelHas(QStringView name, Trait trait) {
  const RegisterModel* const model = findModel(name);
  return model != nullptr && model->has(trait);
}

}  // namespace common
