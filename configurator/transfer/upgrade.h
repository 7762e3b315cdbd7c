#pragma once

#include "configurator/core/datafiles.h"
#include "platform/recordfile.h"

namespace configurator {

// Brings a file of an older layout up to date; one that has the current layout stays as it is. The file on the disk is
// replaced in one step. Where that fails it stays too, and the main window's list tells why; false when such a file
// cannot be used.
bool upgradeDataFile(Session& session, const DataFile& description, platform::RecordFile file);

}  // namespace configurator
