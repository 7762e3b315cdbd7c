#pragma once

#include <QString>

#include "platform/recordfile.h"

// ConfInfo.DAT, the validity file, lists most of the data files that belong to a configuration, each with the time
// stamp that the file contains. A file whose stamp differs from the list was not put there by this program.
// DataFile::validityRecord is the number of a data file's record in ConfInfo.DAT. Functions that fail throw
// RunTimeError.
namespace configurator {

struct ValidityEntry {
  bool isPresent = false;  // the file belongs to the configuration
  double stamp = 0;
};

void createEmptyValidityFile(const QString& folder);  // for a new configuration: lists no data file yet
ValidityEntry readValidityEntry(const QString& folder, int validityRecord);
// Enters a data file in ConfInfo.DAT, with the time stamp that the file contains. Call this after the data file has
// been saved.
void writeValidityEntry(const QString& folder, int validityRecord, double stamp);

// The functions below work on ConfInfo.DAT in memory. The caller saves the file, usually together with the data files.
// openValidityFile() returns an empty file if the folder has no ConfInfo.DAT.
platform::RecordFile openValidityFile(const QString& folder);
void setValidityEntry(platform::RecordFile& validityFile, int validityRecord, double stamp);
void clearValidityEntry(platform::RecordFile& validityFile, int validityRecord);  // for a data file that is deleted

}  // namespace configurator
