#pragma once

#include "configurator/core/datafiles.h"
#include "platform/recordfile.h"

namespace configurator {

// Opens a data file before it gets a new checksum, which would hide any damage. Throws InvalidFile if the present
// checksum is wrong, and RunTimeError if the file cannot be read.
platform::RecordFile verifyDataFile(const Session& session, const DataFile& file, const QString& folder);

}  // namespace configurator
