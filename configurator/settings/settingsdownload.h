#pragma once

#include "configurator/core/mover.h"

// Each function reads the parameters of one kind from the register into a new file of the session's configuration.
namespace configurator {

Outcome downloadFlags(Session& session, Progress& progress);
Outcome downloadTextParameters(Session& session, Progress& progress);
Outcome downloadDates(Session& session, Progress& progress);
Outcome downloadNumericParameters(Session& session, Progress& progress);
Outcome downloadTotalizers(Session& session, Progress& progress);

}  // namespace configurator
