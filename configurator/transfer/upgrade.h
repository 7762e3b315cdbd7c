#pragma once

#include "configurator/core/datafiles.h"
#include "platform/recordfile.h"

namespace configurator {

// Converts a data file of an older layout to the current one. If that fails, the file stays as it was, and the main
// window's list tells why. Returns false if it has failed and the file cannot be used without the conversion.
bool upgradeDataFile(Session& session, const DataFile& dataFile, platform::RecordFile file);

}  // namespace configurator
