#pragma once

#include "configurator/core/datafiles.h"

namespace configurator {

// Copies a data file into the configuration, where it replaces an older one. Some databases have a second file for
// further fields, the side file, which is copied, too. The data file is also entered in ConfInfo.DAT, the list of the
// configuration's data files, unless its validityRecord is 0. Errors throw RunTimeError.
void copyDataFileFrom(Session& session, const DataFile& file, const QString& fromFolder);

}  // namespace configurator
