#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/cost.h"

// Finds the costs of an upload: what the register would lose, such as the balances of customer accounts.
namespace configurator {

using UnstoredTextsByStep = std::map<const Step*, UnstoredTexts>;
UnstoredTextsByStep readUnstoredTexts(Session& session, const Steps& sent, bool withShortened);

Cost costOfEmptiedRecords(const Session& session, const Step& step, const QStringList& records);
Costs findCosts(Session& session, const ClearingPlan& plan, const Steps& sent, const UnstoredTextsByStep& unstored);

}  // namespace configurator
