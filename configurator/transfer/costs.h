#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/cost.h"

// Finds the costs of an upload: what the register would lose because the sent files do not contain it, such as the
// balances of customer accounts.
namespace configurator {

using Unstored = std::map<const Step*, UnstoredTexts>;
Unstored readUnstored(Session& session, const Steps& sent, bool withShortened);

Cost emptiedRecords(const Session& session, const Step& step, const QStringList& records);
Costs findCosts(Session& session, const Plan& plan, const Steps& sent, const Unstored& unstored);

}  // namespace configurator
