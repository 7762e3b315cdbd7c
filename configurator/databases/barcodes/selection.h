#pragma once

#include <functional>
#include <map>

#include "configurator/databases/barcodes/commands.h"

namespace configurator {

using PluSelection = std::map<int, PluWrite>;  // by the numbers that the PLUs have in the configuration

// Sends these PLUs of the open configuration to the register and tells, line by line, what came of each. A refusal does
// not stop it; a register that no longer answers does. Gives back those that it has neither taken nor refused.
PluSelection sendPlus(Session& session, const PluSelection& chosen, const std::function<void(const QString&)>& addLine);

}  // namespace configurator
