#pragma once

#include "configurator/core/session.h"

namespace configurator {

// The firmware release of the register that the open configuration comes from. Only a touch key table records it;
// without one it is empty.
QString configurationRelease(const Session& session);

}  // namespace configurator
