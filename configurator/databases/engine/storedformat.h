#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// The file that has the database's format: its data file, or the structure file on a pen drive. Empty if pen drives do
// not have the database.
QString formatFile(const Session& session, const Database& database);
bool hasFormatFile(const Session& session, const Database& database);
// The file with the records on a pen drive. Only for databases that pen drives have.
QString penDriveRecordFile(const Session& session, const Database& database);
Format fileFormat(const Session& session, const Database& database);
// The lines of the structure file on a pen drive.
std::vector<common::Fields> structureLines(const Session& session, const Database& database);

// The preamble of a new data file, still without stamp and checksum.
platform::Record filePreamble(const Session& session, const Database& database, const Format& format);
Format headerFormat(const Database& database, const platform::Record& header);

}  // namespace configurator
