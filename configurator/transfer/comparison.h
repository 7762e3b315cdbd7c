#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/dataloss.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// Before the register is cleared, an upload checks whether its data will fit.
namespace configurator {

// Checks whether the register has room for the files, or will have it once its databases get the configuration's sizes.
// Returns 0 if the upload can go on. Otherwise a box or the log tells why not. If the bar-code PLUs need more memory
// than the register has, the user decides whether to send as many of them as possible. If the user refuses, the step of
// the bar-code PLUs is removed from `stepsToSend`, and the register keeps its own PLUs. If the configuration has values
// in fields that the register lacks, these fields are added to `losses`, and the user decides whether to go on without
// their values. If he declines, the result is UserDeclined.
ResultCode checkFit(Session& session, const ClearingPlan& plan, Steps& stepsToSend, DataLosses& losses,
                    TransferProgress& progress);

}  // namespace configurator
