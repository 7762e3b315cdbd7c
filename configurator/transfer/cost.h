#pragma once

#include "configurator/transfer/steps.h"

namespace configurator {

// Something that an upload destroys on the register although it sends the database, or old records that the register
// keeps although they may be another shop's.
struct Cost {
  const Step* step;
  QString words;  // "the balances kept by the register are lost"
};
using Costs = std::vector<Cost>;

}  // namespace configurator
