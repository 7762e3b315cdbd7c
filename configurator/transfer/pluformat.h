#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// Bar-code PLUs have a format of their own, which an upload sends before the PLUs.
namespace configurator {

// Checks whether the configuration's bar-code PLUs fit into the register. Returns the first text that does not fit,
// such as "8001234567897 Price 2: 1,50"; empty: all fit.
QString barCodePluExcess(Session& session);

// Clears the register's bar-code PLUs and gives them the configuration's format. Returns false if the PLUs were not
// cleared; a box has told the user.
bool formatBarCodePlu(Session& session, Clearance& clearance, Progress& progress);

}  // namespace configurator
