#pragma once

#include <functional>
#include <map>
#include <optional>

#include "configurator/databases/barcodes/commands.h"

namespace configurator {

// The keys are the numbers of the PLUs in the configuration. Insert or Modify; nullopt: the register has not been asked
// yet whether it has the PLU.
using PluSelection = std::map<int, std::optional<PluSendMode>>;

// Asks the register whether it has the PLU, and sets `mode` to Insert or Modify. If the register gives no clear answer,
// returns its code and leaves `mode` as it is.
ResultCode querySendMode(Session& session, const PluKey& key, std::optional<PluSendMode>& mode);

// Sends the chosen PLUs of the open configuration to the register and adds a line with the result of each. If the
// register refuses a PLU, the next one is sent. If the register no longer answers, or if isCancelled() returns true, no
// further PLU is sent. Returns the PLUs that the register neither accepted nor refused.
PluSelection sendSelection(
    Session& session, const PluSelection& selection, const std::function<void(const QString&)>& addLine,
    const std::function<bool()>& isCancelled = [] { return false; });

}  // namespace configurator
