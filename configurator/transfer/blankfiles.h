#pragma once

#include "configurator/core/session.h"

// Each function makes a blank data file in the session's configuration. This is needed when a new configuration is
// copied from a default configuration that lacks the file.
namespace configurator {

void createLevels(Session& session);    // Descr.LIV
void createVariants(Session& session);  // Descr.VAR
void createTables(Session& session);    // Descr.TAV

}  // namespace configurator
