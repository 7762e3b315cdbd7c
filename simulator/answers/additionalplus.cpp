#include "simulator/answers/families.h"

namespace simulator {

Response executeAdditionalPluCall(Memory& memory, const QStringList& call) {
  Response response{memory.additionalPlus ? Done : Missing};
  if (memory.additionalPlus && call.first() != QLatin1StringView("DevOpen"))
    response.code = memory.additionalPlus->execute(call, response.data);
  return response;
}

}  // namespace simulator
