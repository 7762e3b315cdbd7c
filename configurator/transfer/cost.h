#pragma once

#include "configurator/transfer/steps.h"

namespace configurator {

// Something that the register loses by an upload because the sent file does not contain it, such as the balance of a
// customer account. Old records that stay on the register and may be another shop's are reported as costs, too.
struct Cost {
  const Step* step;
  QString words;  // "the balances kept by the register are lost"
};
using Costs = std::vector<Cost>;

}  // namespace configurator
