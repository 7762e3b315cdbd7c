#include "simulator/answers/families.h"

namespace simulator {

Response readMemory(const Memory& memory, const QStringList& fields) {
  QString data;
  const int result = memory.addressSpace.read(fields.value(0), fields.value(1).toInt(), data);
  return result == Done ? Response{Done, {fields.value(0), data}, false} : Response{result};
}

Response writeMemory(Memory& memory, const QStringList& fields) {
  return {memory.addressSpace.write(fields.value(0), fields.value(1)), {}, false};
}

}  // namespace simulator
