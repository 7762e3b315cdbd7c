#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"
#include "configurator/transfer/steps.h"

// Nothing on the register is cleared unless all that will be sent fits there.
namespace configurator {

// 0 when the register has room for the files, or will have it with the configuration's formats; otherwise the user and
// the log know why not. Drops the bar-code PLUs from the steps when the user wants the register to keep its own.
int compareWithRegister(Session& session, const Plan& plan, Steps& steps, TransferProgress& progress);

}  // namespace configurator
