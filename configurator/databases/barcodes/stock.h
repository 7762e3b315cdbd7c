#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether any PLU with one of these numbers has a different stock on the register than in the configuration.
bool hasOtherStock(Session& session, const PluFiles& files, const std::vector<int>& numbers);
// The same for all PLUs. At most mostAskedFor PLUs are compared: if there are more, the result is true.
bool hasOtherStock(Session& session);

}  // namespace configurator
