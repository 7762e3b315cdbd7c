#include "simulator/answers/families.h"

namespace simulator {

Outcome readOrWriteKeys(Memory& memory, const QStringList& call) {
  const QString& member = call.first();
  const int layer = call.value(1).toInt();
  const int first = call.value(2).toInt();
  const int count = call.value(3).toInt();
  if (member == QLatin1StringView("QueryKeys"))
    return {memory.keys.hasGroup(layer) ? Done : Missing};
  if (member == QLatin1StringView("WriteKeys"))
    return {memory.keys.write(Keys::Function, layer, first, count, call.value(4))};
  const bool states = member == QLatin1StringView("ReadKeys");
  QString data;
  const int result = memory.keys.read(states ? Keys::State : Keys::Function, layer, first, count, data);
  return {result, {data}};
}

Outcome readOrWritePermissionLevels(Memory& memory, const QStringList& fields) {
  const int layer = fields.value(1).toInt();
  const int first = fields.value(2).toInt();
  const int count = fields.value(3).toInt();
  if (fields.value(0) == QLatin1StringView("5"))
    return {memory.keys.write(Keys::Level, layer, first, count, fields.value(4))};
  QString levels;
  const int result = memory.keys.read(Keys::Level, layer, first, count, levels);
  return {result, {levels}};
}

}  // namespace simulator
