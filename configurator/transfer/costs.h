#pragma once

#include "configurator/databases/engine/counted.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/cost.h"

// Finds what a load would cost: what the register counts itself, and records that nobody could read.
namespace configurator {

using Untold = std::map<const Step*, UntoldRecords>;
Untold readUntold(Session& session, const Steps& sent);

Cost emptiedRecords(const Session& session, const Step& step, const QStringList& records);
Cost keptRecords(const Session& session, const Step& step, const QStringList& records);
Costs findCosts(Session& session, const Plan& plan, const Steps& sent, const Untold& untold);

}  // namespace configurator
