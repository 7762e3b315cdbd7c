#include "simulator/answers/families.h"

namespace simulator {

Response executeAdditionalPluCall(Memory& memory, const QStringList& call) {
  Response response{memory.additionalPlu ? Done : Missing};
  if (memory.additionalPlu && call.first() != QLatin1StringView("DevOpen"))
    response.code = memory.additionalPlu->execute(call, response.data);
  return response;
}

}  // namespace simulator
