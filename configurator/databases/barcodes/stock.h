#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether any PLU with one of these numbers has another stock on the register than in the configuration. Without
// numbers, all PLUs are compared, but only the first mostAskedFor are asked for. Further PLUs count as different.
bool hasOtherStock(Session& session, const PluFiles& files, const std::vector<int>& numbers);
bool hasOtherStock(Session& session);

}  // namespace configurator
