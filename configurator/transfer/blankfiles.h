#pragma once

#include "configurator/core/session.h"

// Files that default configurations may lack, made without any data for the session's configuration.
namespace configurator {

void createLevels(Session& session);    // Descr.LIV
void createVariants(Session& session);  // Descr.VAR
void createTables(Session& session);    // Descr.TAV

}  // namespace configurator
