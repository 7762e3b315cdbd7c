#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/cost.h"

// Finds the costs of an upload: what it would destroy on the register although it sends the database.
namespace configurator {

using Unstored = std::map<const Step*, UnstoredTexts>;
Unstored readUnstored(Session& session, const Steps& sent, bool withShortened);

Cost emptiedRecords(const Session& session, const Step& step, const QStringList& records);
Costs findCosts(Session& session, const Plan& plan, const Steps& sent, const Unstored& unstored);

}  // namespace configurator
