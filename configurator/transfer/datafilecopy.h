#pragma once

#include "configurator/core/datafiles.h"

// Data files that come into the session's configuration from elsewhere. What fails throws RunTimeError.
namespace configurator {

// Brings the file, and its side file if it has one, in place of what is there, together with its record of
// ConfInfo.DAT.
void copyDataFile(Session& session, const DataFile& file, const QString& fromFolder);

// Some models share a default configuration; from now on the file that came from it is this model's.
void adopt(const Session& session, const DataFile& description);

}  // namespace configurator
