#pragma once

#include "configurator/core/session.h"
#include "configurator/databases/engine/losses.h"

namespace configurator {

// Looks for PLUs whose stock on the register differs from the open configuration, so that an upload changes it.
Finding findStockChange(Session& session);

}  // namespace configurator
