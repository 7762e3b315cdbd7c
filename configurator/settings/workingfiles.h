#pragma once

#include "configurator/core/session.h"
#include "configurator/settings/parameter.h"

// The flags, numbers, texts and dates of an open pen drive are edited in working files, which have the same records as
// a configuration's settings files. convertToWorkingFiles() makes these files from the preset files, and
// updatePresetFiles() writes the settings back. If one of them fails, it reports the error, returns false and leaves
// all files as they were.
namespace configurator {

QString workingFileName(ParameterKind kind);  // empty for totalizers, which have no such file
bool hasAllWorkingFiles(const Session& session);

bool convertToWorkingFiles(Session& session);  // from the preset files
bool updatePresetFiles(Session& session);      // updates the preset files and deletes the working files

}  // namespace configurator
