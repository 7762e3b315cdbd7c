#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// Before the register is cleared, an upload checks whether its data will fit.
namespace configurator {

// Returns 0 if the register has room for the files, or will have it once its databases get the configuration's sizes.
// Otherwise a box or the log tells why not. If there are too many bar-code PLUs, the user decides whether as many as
// possible are sent, or none. If none, their step is removed from `steps`, and the register keeps the PLUs that it has.
int checkFitOrShowError(Session& session, const ClearingPlan& plan, Steps& steps, TransferProgress& progress);

}  // namespace configurator
