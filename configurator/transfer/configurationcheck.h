#pragma once

#include "configurator/core/datafiles.h"

namespace configurator {

// Checks the session's configuration file by file before it is used, and brings files of an older layout up to date. It
// also takes the configuration's sizes into the session's limits. 0: the configuration may be used; otherwise the user
// knows which file is at fault.
int checkConfiguration(Session& session);

// Tells the user that the file is damaged. The result of the check that this stands for.
int refuseDamaged(const Session& session, const DataFile& file);

}  // namespace configurator
