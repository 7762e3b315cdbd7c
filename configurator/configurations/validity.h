#pragma once

#include <QString>

#include "platform/recordfile.h"

// ConfInfo.DAT, the validity file, lists most data files of a configuration with their time stamps. If a data file has
// another stamp than its entry in the list, something other than this program has put the file into the folder.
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
