#include "simulator/answers/families.h"

namespace simulator {

Outcome callPrinterControl(Memory& memory, const QStringList& call) {
  Outcome outcome;
  outcome.code = memory.pictures.answer(call, outcome.data);
  return outcome;
}

Outcome storeQrText(Memory& memory, const QStringList& fields) {
  return {memory.pictures.storeQrText(fields.value(1)), {}, false};
}

}  // namespace simulator
