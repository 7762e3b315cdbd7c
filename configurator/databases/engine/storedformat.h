#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// What tells the database's format in the open configuration; missing when it does not have the database.
QString formatFile(const Session& session, const Database& database);
bool hasFormatFile(const Session& session, const Database& database);
QString penDriveRecordFile(const Session& session, const Database& database);  // of one that a pen drive has
Format fileFormat(const Session& session, const Database& database);
std::vector<common::Fields> structureLines(const Session& session, const Database& database);  // of a pen drive

// What a file has before its records: the header and the validity record, yet without time and checksum.
platform::Record filePreamble(const Session& session, const Database& database, const Format& format);
Format headerFormat(const Database& database, const platform::Record& header);

}  // namespace configurator
