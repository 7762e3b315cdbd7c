#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether the register's stock differs from that in the configuration, for one of the PLUs with these numbers. Without
// numbers, all PLUs are compared; if there are too many to ask for, the rest counts as different.
bool hasOtherStock(Session& session, const PluFiles& files, const std::vector<int>& numbers);
bool hasOtherStock(Session& session);

}  // namespace configurator
