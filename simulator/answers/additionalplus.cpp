#include "simulator/answers/families.h"

namespace simulator {

Outcome callAdditionalPluControl(Memory& memory, const QStringList& call) {
  Outcome outcome{memory.additionalPlus ? Done : Missing};
  if (memory.additionalPlus && call.first() != QLatin1StringView("DevOpen"))
    outcome.code = memory.additionalPlus->answer(call, outcome.data);
  return outcome;
}

}  // namespace simulator
