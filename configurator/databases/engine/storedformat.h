#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// Returns the path of the file that contains the format of the database, that is, its sizes and fields. In a
// configuration, this is the data file. On a pen drive, it is a file such as DbVatStruct.txt, or an empty path if pen
// drives do not have the database.
QString formatFilePath(const Session& session, const Database& database);
bool hasFormatFile(const Session& session, const Database& database);
// Returns the path of the file with the database's records, in the work folder's copy of the pen drive. Call this only
// if Database::exchangeFiles is not null.
QString penDriveRecordPath(const Session& session, const Database& database);
Format formatFromFile(const Session& session, const Database& database);
// Returns the lines of a file such as DbVatStruct.txt, which contains the sizes and fields of the database on a pen
// drive. The file has a line for each set of totals, but some registers leave out the last of these lines. The function
// then returns an empty line in its place.
std::vector<common::Fields> readPenDriveFormatFile(const Session& session, const Database& database);

// Returns the preamble of a new data file, that is, all that stands before the records. The time stamp and the checksum
// are still missing.
platform::Record newPreamble(const Session& session, const Database& database, const Format& format);
Format formatFromHeader(const Database& database, const platform::Record& header);

}  // namespace configurator
