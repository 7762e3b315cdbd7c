#include "common/registernames.h"

#include <algorithm>

#include "common/models.h"

namespace common {
namespace {

constexpr RegisterName registerNames[] = {
    {.reported = "KRV 2090", .name = "Velmora 240", .recent = 1.4},
    {.reported = "KRV 2020", .name = "Velmora 120", .recent = 2.3},
    {.reported = "KRV 2090 EJ", .name = "Velmora 310"},
    {.reported = "KRV 3050", .name = "Velmora 360"},
    {.reported = "KRV 3050 EJ", .name = "Velmora 360"},
    {.reported = "KRV ORBEL", .name = "Velmora Dart"},
    {.reported = "KRV 2090 EJ B", .name = "Velmora Dart"},
    {.reported = "QZV310", .name = "Velmora 420"},
    {.reported = "QZV180", .name = "Velmora 180"},
    {.reported = "QZV150", .name = "Velmora 150"},
    {.reported = "QLP60F", .name = "QLP60F"},
    {.reported = "QLP60FX", .name = "QLP60FX"},
    {.reported = "QLP120", .name = "QLP120FX"},
    {.reported = "VTAP", .name = "VTAP"},
    {.reported = "KRV4100", .name = "VELMORA 4200", .nameAbroad = "VELMORA 4200I"},
    {.reported = "KRV1800", .name = "VELMORA 1800", .nameAbroad = "VELMORA 1800I"},
    {.reported = "VELMORA 4200ITB", .name = "VELMORA 4200ITB"},
};

}  // namespace

const RegisterName* findRegisterName(const QString& reported) {
  const auto* const found = std::ranges::find_if(registerNames, [&reported](const RegisterName& each) {
    return reported.compare(QLatin1StringView(each.reported), Qt::CaseInsensitive) == 0;
  });
  return found == std::end(registerNames) ? nullptr : found;
}

QString machineReporting(const QString& reported, bool abroad) {
  const RegisterName* const found = findRegisterName(reported);
  if (found == nullptr)
    return reported;
  return QString(abroad && found->nameAbroad != nullptr ? found->nameAbroad : found->name).toUpper();
}

bool isKnownRegister(const QString& ModelloCollegato) {
  return std::any_of(std::begin(registerNames), std::end(registerNames), [&](const RegisterName& each) {
    return ModelloCollegato == each.name || (each.nameAbroad != nullptr && ModelloCollegato == each.nameAbroad);
  });
}

bool isSameMachine(const QString& ModelloCollegato, const QString& ModelloCorrente) {
  const QString connected = ModelloCollegato.toUpper().trimmed();
  return connected == ModelloCorrente || (modelHas(connected, TwoNames) && modelHas(ModelloCorrente, TwoNames));
}

}  // namespace common
