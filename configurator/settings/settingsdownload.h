#pragma once

#include "configurator/core/mover.h"

// From the register into a new file of the session's configuration.
namespace configurator {

Outcome TRANSFDAECR_FLG(Session& session, Progress& progress);
Outcome downloadDescriptions(Session& session, Progress& progress);
Outcome TRANSFDAECR_DATA(Session& session, Progress& progress);
Outcome downloadNumbers(Session& session, Progress& progress);
Outcome TRANSFDAECR_REG(Session& session, Progress& progress);

}  // namespace configurator
