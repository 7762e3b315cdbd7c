#pragma once

#include <QString>

#include "platform/recordfile.h"

// ConfInfo.DAT lists the data files that belong to a configuration, each with the time stamp that the file had when
// this program wrote it. A file with another stamp was put there by something else. Records are numbered as in
// DataFile::validityRecord. Functions that fail throw RunTimeError.
namespace configurator {

struct ValidityEntry {
  bool present = false;  // the file belongs to the configuration
  double stamp = 0;
};

void createValidityFile(const QString& folder);  // for a new configuration: no file belongs to it yet
ValidityEntry readValidityEntry(const QString& folder, int validityRecord);
// Notes in ConfInfo.DAT that the data file belongs to the configuration. Call this when the file has been written
// completely.
void writeValidityEntry(const QString& folder, int validityRecord, double stamp);

// For callers that change ConfInfo.DAT in memory and save it together with the data files.
platform::RecordFile openValidityFile(const QString& folder);
void setValidityEntry(platform::RecordFile& validityFile, int validityRecord, double stamp);
void clearValidityEntry(platform::RecordFile& validityFile, int validityRecord);  // the data file is removed

}  // namespace configurator
