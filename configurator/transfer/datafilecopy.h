#pragma once

#include "configurator/core/datafiles.h"

// These functions bring data files from another folder into the session's configuration. Errors throw RunTimeError.
namespace configurator {

// Copies a data file into the configuration, where it replaces an older one, and enters it in ConfInfo.DAT if it has a
// record there. Some databases have a second file for further fields, the side file, which is copied, too.
void copyDataFile(Session& session, const DataFile& file, const QString& fromFolder);

// Enters the session's model in a file that was copied from a default configuration, if the file names a model whose
// data the session's model does not accept. Several models may share a default configuration.
void assignToSessionModel(const Session& session, const DataFile& description);

}  // namespace configurator
