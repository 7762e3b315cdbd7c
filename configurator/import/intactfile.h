#pragma once

#include "configurator/core/datafiles.h"
#include "platform/recordfile.h"

namespace configurator {

// Loads a data file. Throws InvalidFile if its checksum is wrong, and RunTimeError if the file cannot be read. Called
// before the file is changed, because the change gives the file a new checksum, which would hide earlier damage.
platform::RecordFile verifyDataFile(const Session& session, const DataFile& file, const QString& folder);

}  // namespace configurator
