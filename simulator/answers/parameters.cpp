#include "simulator/answers/families.h"

#include <algorithm>

namespace simulator {

Response executeParameterCall(Memory& memory, const QStringList& call) {
  static const QStringList kinds{"Flag", "Text", "Number", "Register", "Date"};
  const QString& method = call.first();
  const auto kind =
      std::find_if(kinds.begin(), kinds.end(), [&](const QString& name) { return method.endsWith(name); });
  if (kind == kinds.end())
    return {Missing};
  const int identifier = call.value(1).toInt();
  const QString name = kind->toLower();
  if (method.startsWith(u'W'))
    return {memory.parameters.write(name, identifier, call.value(2))};
  const Parameters::Parameter* const parameter = memory.parameters.find(name, identifier);
  if (parameter == nullptr)
    return {Missing};
  if (method.startsWith(u'R'))
    return {Done, {parameter->value}};
  return {parameter->isReadOnly ? Refused : Done, name == QLatin1StringView("text")
                                                      ? numbersAsTexts({parameter->maximum})
                                                      : numbersAsTexts({parameter->minimum, parameter->maximum})};
}

}  // namespace simulator
