#pragma once

#include "configurator/transfer/steps.h"

namespace configurator {

// A side effect of an upload that the user must know about. Usually the register loses data that the sent file does not
// contain, such as the balances of customer accounts. Or the register keeps old records, which may belong to another
// shop, or does not get balances that only the configuration has.
struct DataLoss {
  const Step* step;
  QString text;  // "any balances kept by the register are lost"
  // Whether the log of the upload names the loss, too. False for a receipt header and a document number, and for a loss
  // that is not certain: a shop without customers must not read after each upload that it has lost some.
  bool isLogged = true;
};
using DataLosses = std::vector<DataLoss>;

}  // namespace configurator
