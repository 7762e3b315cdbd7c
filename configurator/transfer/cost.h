#pragma once

#include "configurator/transfer/steps.h"

namespace configurator {

// What a load takes from a register and does not bring back as it was, although it sends the database.
struct Cost {
  const Step* step;
  QString words;  // "the balances kept by the register are lost"
};
using Costs = std::vector<Cost>;

}  // namespace configurator
