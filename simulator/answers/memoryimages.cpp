#include "simulator/answers/families.h"

namespace simulator {

Outcome readMemory(const Memory& memory, const QStringList& fields) {
  QString data;
  const int result = memory.addresses.read(fields.value(0), fields.value(1).toInt(), data);
  return result == Done ? Outcome{Done, {fields.value(0), data}, false} : Outcome{result};
}

Outcome writeMemory(Memory& memory, const QStringList& fields) {
  return {memory.addresses.write(fields.value(0), fields.value(1)), {}, false};
}

}  // namespace simulator
