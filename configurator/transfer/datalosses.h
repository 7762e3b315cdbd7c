#pragma once

#include "configurator/databases/engine/losses.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/dataloss.h"

// Finds what the register would lose by an upload, such as the balances of customer accounts.
namespace configurator {

using TextBackups = std::map<const Step*, TextBackup>;
TextBackups backUpTexts(Session& session, const Steps& stepsToSend, bool includeShortened);

DataLosses findDataLosses(Session& session, const ClearingPlan& plan, const Steps& stepsToSend,
                          std::span<const Step> allSteps, const TextBackups& textBackups);

}  // namespace configurator
