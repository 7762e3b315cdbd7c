#pragma once

#include <QString>

#include "platform/recordfile.h"

// ConfInfo.DAT, which tells for each data file of a configuration whether it belongs there and which time stamp it
// carried when it was written. A file with another stamp was put there behind the program's back. The folder is a
// configuration's; the records are numbered as in DataFile::validityRecord. What fails throws RunTimeError.
namespace configurator {

struct Validity {
  bool present = false;  // the file belongs to the configuration
  double stamp = 0;      // its stamp
};

void createValidity(const QString& folder);  // for a new configuration: no file belongs to it yet
Validity readValidity(const QString& folder, int record);
void writeValidity(const QString& folder, int record, double stamp);  // the file has been written completely

// The same in two steps, for those who replace it together with the data files.
platform::RecordFile openValidity(const QString& folder);
void setValidity(platform::RecordFile& validity, int record, double stamp);
void clearValidity(platform::RecordFile& validity, int record);  // the file goes

}  // namespace configurator
