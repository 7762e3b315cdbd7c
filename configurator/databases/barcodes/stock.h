#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Whether any PLU has a different stock on the register than in the open configuration. The result is also true if the
// register refuses to tell a stock, or if the configuration has more than maxQuestions PLUs, because comparing them all
// would take too long.
bool anyStockMayDiffer(Session& session);

}  // namespace configurator
