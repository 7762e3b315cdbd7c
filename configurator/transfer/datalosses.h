#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/dataloss.h"

// Finds what the register would lose by an upload, such as the balances of customer accounts.
namespace configurator {

using TextsOnlyOnRegisterByStep = std::map<const Step*, TextsOnlyOnRegister>;
TextsOnlyOnRegisterByStep readTextsOnlyOnRegister(Session& session, const Steps& stepsToSend, bool withShortened);

DataLosses findDataLosses(Session& session, const ClearingPlan& plan, const Steps& stepsToSend,
                          const TextsOnlyOnRegisterByStep& onlyOnRegister);

}  // namespace configurator
