#pragma once

#include "configurator/core/session.h"

// Each function makes a blank data file in the session's configuration. This is needed when a new configuration is
// copied from a default configuration that lacks the file. An upload of the blank file leaves the register's data
// alone.
namespace configurator {

void writeBlankFunctionLevelsFile(Session& session);    // Descr.LIV
void writeBlankModifiersFile(Session& session);         // Descr.VAR
void writeBlankRestaurantTablesFile(Session& session);  // Descr.TAV

}  // namespace configurator
