#include "simulator/answers/families.h"

#include <utility>

namespace simulator {

using common::Trait;

Response readIdentification(const Memory& memory, const QString& method) {
  if (method == QLatin1StringView("ModelName"))
    return {Done, {memory.reportedName}};
  if (method == QLatin1StringView("Identity"))
    return {Done, {memory.firmwareVersion}};
  if (method == QLatin1StringView("ManagementRelease"))
    return {Done, {memory.managementRelease}};
  if (method == QLatin1StringView("ElaRelease"))
    return {Done, {"2.05"}};
  return {Done, {"1.00"}};  // the fiscal release
}

Response readMachineParameter(Memory& memory, const QStringList& fields) {
  const Parameters::Parameter* const parameter = memory.parameters.find("machine", fields.value(0).toInt());
  return parameter == nullptr ? Response{Missing} : Response{Done, {parameter->value}};
}

// Switches the external link on or off, and answers whether it was on before. Programs need this answer when they end:
// they switch the link off only if it was off before.
Response switchExternalLink(Memory& memory, const QStringList& fields) {
  if (!memory.model.has(Trait::ExternalLink))
    return {Missing};
  const bool wasOn = std::exchange(memory.isExternalLinkOn, fields.value(0) == QLatin1StringView("1"));
  return {Done, {wasOn ? "1" : "0"}, false};
}

}  // namespace simulator
