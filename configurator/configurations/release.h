#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Returns the firmware release of the register that the open configuration comes from. The release is read from the
// table of touch keys, so it is empty if the configuration has no such table.
QString storedRelease(const Session& session);

}  // namespace configurator
