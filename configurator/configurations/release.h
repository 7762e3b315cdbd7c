#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Returns the firmware release of the register that the open configuration comes from. Empty if the configuration has
// no table of touch keys: no other file records the release.
QString configurationRelease(const Session& session);

}  // namespace configurator
