#pragma once

#include "configurator/core/datafiles.h"
#include "platform/recordfile.h"

namespace configurator {

// A data file that is about to be changed or copied, and so to get a new checksum, which would hide any damage. Throws
// Refused when its present one fails, and RunTimeError.
platform::RecordFile openIntact(const Session& session, const DataFile& file, const QString& folder);

}  // namespace configurator
