#include "simulator/memory/parameters.h"

#include "simulator/memory/digits.h"

namespace simulator {
namespace {

bool isValid(const QString& kind, const Parameters::Parameter& parameter, const QString& value) {
  if (kind == QLatin1StringView("text"))
    return value.size() <= parameter.maximum;
  if (kind == QLatin1StringView("register"))
    return isNumber(value, parameter.maximum);
  if (kind == QLatin1StringView("date"))
    return isNumber(value, 0) && (value.size() == 4 || value.size() == 8);
  bool valid = false;
  const int number = value.toInt(&valid);
  return value.trimmed().isEmpty() || (valid && number >= parameter.minimum && number <= parameter.maximum);
}

}  // namespace

Parameters::Parameter* Parameters::find(const QString& kind, int identifier) {
  const auto parameters = parametersByKind_.find(kind);
  if (parameters == parametersByKind_.end())
    return nullptr;
  const auto parameter = parameters->find(identifier);
  return parameter == parameters->end() ? nullptr : &*parameter;
}

std::map<int, Parameters::Parameter> Parameters::all(const QString& kind) const {
  const QHash<int, Parameter> parameters = parametersByKind_.value(kind);
  return {parameters.keyValueBegin(), parameters.keyValueEnd()};
}

Result Parameters::write(const QString& kind, int identifier, const QString& value) {
  Parameter* const parameter = find(kind, identifier);
  if (parameter == nullptr)
    return Missing;
  if (parameter->isReadOnly || !isValid(kind, *parameter, value))
    return Refused;
  if (value.isEmpty() && kind == QLatin1StringView("number"))
    return Done;
  // The register keeps only the day and the month of a date. If a program sends a year as well, the year is dropped.
  parameter->value = kind == QLatin1StringView("date") ? value.left(4) : value;
  return Done;
}

QStringList Parameters::dump() const {
  QStringList lines;
  for (auto kind = parametersByKind_.begin(); kind != parametersByKind_.end(); ++kind) {
    for (auto parameter = kind->begin(); parameter != kind->end(); ++parameter)
      lines += QStringLiteral("%1 %2: %3").arg(kind.key()).arg(parameter.key(), 5).arg(parameter->value);
  }
  lines.sort();
  return lines;
}

}  // namespace simulator
