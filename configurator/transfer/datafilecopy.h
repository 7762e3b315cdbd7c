#pragma once

#include "configurator/core/datafiles.h"

// These functions bring data files from another folder into the session's configuration. Errors throw RunTimeError.
namespace configurator {

// Copies the file with its side file, if it has one, and updates its record in ConfInfo.DAT. Files of the same name in
// the configuration are replaced.
void copyDataFile(Session& session, const DataFile& file, const QString& fromFolder);

// Enters the session's model in a file that was copied from a default configuration. Several models may share a default
// configuration, so the file may name another model.
void assignToSessionModel(const Session& session, const DataFile& description);

}  // namespace configurator
