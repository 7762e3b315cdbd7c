#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// Bar-code PLUs have a format of their own, which an upload sends before the PLUs.
namespace configurator {

// Returns the first text of the configuration's PLUs that does not fit into the register, with its PLU; empty: all fit.
// The texts must fit into the configuration's format. If the register refuses this format, the texts must also fit into
// the format that the register has now.
QString barCodePluExcess(Session& session);

// Clears the register's bar-code PLUs and gives them the configuration's format. Returns false if the PLUs were not
// cleared; a box has told the user.
bool formatBarCodePlu(Session& session, Clearance& clearance, Progress& progress);

}  // namespace configurator
