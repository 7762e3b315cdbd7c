#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// The file that has the sizes and fields of the database: its data file, or on a pen drive a file such as
// DbVatStruct.txt (empty if pen drives do not have the database).
QString formatFilePath(const Session& session, const Database& database);
bool hasFormatFile(const Session& session, const Database& database);
// The file with the records on a pen drive. Only for databases that pen drives have.
QString penDriveRecordPath(const Session& session, const Database& database);
Format fileFormat(const Session& session, const Database& database);
// The lines of the file on a pen drive that has the sizes and fields of the database, such as DbVatStruct.txt.
std::vector<common::Fields> structureLines(const Session& session, const Database& database);

// The part of a new data file in front of the records, still without time stamp and checksum.
platform::Record newFilePreamble(const Session& session, const Database& database, const Format& format);
Format headerFormat(const Database& database, const platform::Record& header);

}  // namespace configurator
