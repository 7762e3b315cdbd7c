#include "simulator/answers/families.h"

#include <algorithm>

namespace simulator {

Outcome callParameterControl(Memory& memory, const QStringList& call) {
  static const QStringList kinds{"Flag", "Text", "Number", "Register", "Date"};
  const QString& member = call.first();
  const auto kind =
      std::find_if(kinds.begin(), kinds.end(), [&](const QString& name) { return member.endsWith(name); });
  if (kind == kinds.end())
    return {Missing};
  const int identifier = call.value(1).toInt();
  const QString name = kind->toLower();
  if (member.startsWith(u'W'))
    return {memory.parameters.write(name, identifier, call.value(2))};
  const Parameters::Parameter* const found = memory.parameters.find(name, identifier);
  if (found == nullptr)
    return {Missing};
  if (member.startsWith(u'R'))
    return {Done, {found->value}};
  return {found->locked ? Refused : Done, name == QLatin1StringView("text")
                                              ? numbersAsTexts({found->maximum})
                                              : numbersAsTexts({found->minimum, found->maximum})};
}

}  // namespace simulator
