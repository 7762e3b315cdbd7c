#pragma once

#include "configurator/transfer/clearance.h"
#include "configurator/transfer/progress.h"

// The bar-code PLUs of a register have a format of their own, which a load gives it with them.
namespace configurator {

// The first text of the configuration's PLUs for which the register will have no room, as the user finds it; empty: all
// of them fit. A register that refuses the configuration's format keeps its own.
QString barCodePluExcess(Session& session);

// Clears the PLUs. False when the register has refused to, which the user then knows.
bool formatBarCodePlu(Session& session, Clearance& clearance, Progress& progress);

}  // namespace configurator
