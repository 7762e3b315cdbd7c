#pragma once

#include <functional>
#include <map>

#include "configurator/databases/barcodes/commands.h"

namespace configurator {

using PluSelection = std::map<int, PluSendMode>;  // by the PLU's number in the configuration

// Sends the chosen PLUs of the open configuration to the register and adds a line with the result of each. If the
// register refuses a PLU, the next one is sent. If the register no longer answers, no further PLU is sent. Returns the
// PLUs that the register neither accepted nor refused.
PluSelection sendSelection(Session& session, const PluSelection& selection,
                           const std::function<void(const QString&)>& addLine);

}  // namespace configurator
