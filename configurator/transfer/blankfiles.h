#pragma once

#include "configurator/core/session.h"

// Make files without data in the session's configuration, for those that a default configuration may lack.
namespace configurator {

void createLevels(Session& session);    // Descr.LIV
void createVariants(Session& session);  // Descr.VAR
void createTables(Session& session);    // Descr.TAV

}  // namespace configurator
