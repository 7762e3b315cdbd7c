#include "simulator/answers/families.h"

namespace simulator {

Response executeKeyCall(Memory& memory, const QStringList& call) {
  const QString& method = call.first();
  const int layer = call.value(1).toInt();
  const int firstKey = call.value(2).toInt();
  const int count = call.value(3).toInt();
  if (method == QLatin1StringView("QueryKeys"))
    return {memory.keys.hasGroup(layer) ? Done : Missing};
  if (method == QLatin1StringView("WriteKeys"))
    return {memory.keys.write(Keys::Function, layer, firstKey, count, call.value(4))};
  const bool readsState = method == QLatin1StringView("ReadKeys");
  QString data;
  const int result = memory.keys.read(readsState ? Keys::State : Keys::Function, layer, firstKey, count, data);
  return {result, {data}};
}

Response executeLevelCommand(Memory& memory, const QStringList& fields) {
  const int layer = fields.value(1).toInt();
  const int firstKey = fields.value(2).toInt();
  const int count = fields.value(3).toInt();
  if (fields.value(0) == QLatin1StringView("5"))
    return {memory.keys.write(Keys::Level, layer, firstKey, count, fields.value(4))};
  QString levels;
  const int result = memory.keys.read(Keys::Level, layer, firstKey, count, levels);
  return {result, {levels}};
}

}  // namespace simulator
