#pragma once

#include "configurator/core/datafiles.h"

// These functions bring data files from another folder into the session's configuration. Errors throw RunTimeError.
namespace configurator {

// Copies a data file into the configuration, where it replaces an older one. Some databases have a second file for
// further fields, the side file, which is copied, too. The data file is also entered in ConfInfo.DAT, the list of the
// configuration's data files, unless its validityRecord is 0.
void copyDataFileFrom(Session& session, const DataFile& file, const QString& fromFolder);

// Makes sure that the session's model accepts a file that was copied from a default configuration. Several models can
// share a default configuration, but its files name only one of them. If the session's model does not accept data under
// that name, the function replaces the name by that of the session's model.
void adaptModelInFile(const Session& session, const DataFile& dataFile);

}  // namespace configurator
