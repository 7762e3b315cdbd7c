#pragma once

#include "configurator/core/mover.h"

// Each function reads the parameters of one kind from the register into a new file of the session's configuration.
namespace configurator {

Outcome downloadFlagsFromRegister(Session& session, Progress& progress);
Outcome downloadTextParametersFromRegister(Session& session, Progress& progress);
Outcome downloadDatesFromRegister(Session& session, Progress& progress);
Outcome downloadNumericParametersFromRegister(Session& session, Progress& progress);
Outcome downloadTotalizersFromRegister(Session& session, Progress& progress);

}  // namespace configurator
