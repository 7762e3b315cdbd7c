#pragma once

#include "configurator/core/session.h"
#include "configurator/databases/engine/losses.h"

namespace configurator {

class PluFiles;

// Whether any PLU has a different stock on the register than in the open configuration. The result is also true if the
// register refuses to tell a stock.
bool anyStockMayDiffer(Session& session, const PluFiles& files, const std::vector<int>& recordNumbers);
// Looks for PLUs whose stock on the register differs from the open configuration, so that an upload changes it.
Finding findStockChange(Session& session);

}  // namespace configurator
