#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// Returns the path of the file that contains the format of the database, that is, its sizes and fields. This is the
// data file, or on a pen drive a file such as DbVatStruct.txt. Empty if pen drives do not have the database.
QString formatFilePath(const Session& session, const Database& database);
bool hasFormatFile(const Session& session, const Database& database);
// The file with the records on a pen drive. Only for databases that pen drives have.
QString penDriveRecordPath(const Session& session, const Database& database);
Format fileFormat(const Session& session, const Database& database);
// On a pen drive, a file such as DbVatStruct.txt contains the sizes and fields of the database. Returns its lines.
std::vector<common::Fields> structureLines(const Session& session, const Database& database);

// The part of a new data file in front of the records, still without time stamp and checksum.
platform::Record newFilePreamble(const Session& session, const Database& database, const Format& format);
Format headerFormat(const Database& database, const platform::Record& header);

}  // namespace configurator
