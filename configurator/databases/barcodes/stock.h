#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether the register has counted another stock than the configuration has: for one of these PLUs, which have a number
// each, or for any.
bool hasOtherStock(Session& session, const PluFiles& files, const std::vector<int>& numbers);
bool hasOtherStock(Session& session);

}  // namespace configurator
