#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/cost.h"

// Finds what a load would cost: what the register counts itself, and records that nobody could read.
namespace configurator {

using Unstored = std::map<const Step*, UnstoredTexts>;
Unstored readUnstored(Session& session, const Steps& sent, bool withShortened);

Cost emptiedRecords(const Session& session, const Step& step, const QStringList& records);
Costs findCosts(Session& session, const Plan& plan, const Steps& sent, const Unstored& unstored);

}  // namespace configurator
