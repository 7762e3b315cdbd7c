#pragma once

#include "configurator/core/datafiles.h"

namespace configurator {

// Checks the files of the open configuration, and upgrades those of an older layout. If no register is linked, the
// function also sets session.limits, such as the number of departments, from these files. Returns 0 if the
// configuration can be used. Otherwise shows an error message and returns an error code.
ResultCode checkAndUpgradeFiles(Session& session);

// Tells the user that the file is damaged. Returns the code with which checkAndUpgradeFiles() reports a fault in this
// file.
ResultCode showDamage(const Session& session, const DataFile& damagedFile);

}  // namespace configurator
