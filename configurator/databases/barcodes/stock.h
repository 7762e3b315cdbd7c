#pragma once

#include "configurator/core/session.h"

namespace configurator {

class PluFiles;

// Whether any PLU has a different stock on the register than in the open configuration. The result is also true if the
// register refuses to tell a stock.
bool anyStockMayDiffer(Session& session, const PluFiles& files, const std::vector<int>& recordNumbers);
// The same for all PLUs of the open configuration. If it has more than maxQuestions, the result is true, because
// comparing them all would take too long.
bool anyStockMayDiffer(Session& session);

}  // namespace configurator
