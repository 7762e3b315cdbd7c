#include "simulator/answers/families.h"

namespace simulator {

Response executePrinterCall(Memory& memory, const QStringList& call) {
  Response response;
  response.code = memory.pictures.execute(call, response.data);
  return response;
}

Response storeQrText(Memory& memory, const QStringList& fields) {
  return {memory.pictures.storeQrText(fields.value(1)), {}, false};
}

}  // namespace simulator
