#pragma once

#include "configurator/core/datafiles.h"

// These functions bring data files from another folder into the session's configuration. Errors throw RunTimeError.
namespace configurator {

// Copies a data file into the configuration, where it replaces an older one. Some databases have a second file for
// further fields, the side file, which is copied, too. The data file is also entered in ConfInfo.DAT, the list of the
// configuration's data files, unless its validityRecord is 0.
void copyDataFileFrom(Session& session, const DataFile& file, const QString& fromFolder);

// Makes sure that the session's model accepts a file that was copied from a default configuration. Several models may
// share a default configuration, so the file may name another model. If the session's model does not accept data of
// that model, the function enters the session's model in the file instead.
void adaptModelInFile(const Session& session, const DataFile& dataFile);

}  // namespace configurator
