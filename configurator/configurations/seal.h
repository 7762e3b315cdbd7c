#pragma once

#include <QDate>

#include "platform/recordfile.h"

// Each data file contains a time stamp, a number DDMMYYHHMM, and directly behind it a checksum. The stamp usually tells
// when the file was created, because most later changes keep it. In some files that were created without a register,
// the stamp is 0. DataFile::stampOffset() returns where the stamp is.
namespace configurator {

class Session;
struct DataFile;
struct RegisterFacts;

inline constexpr qsizetype stampLength = 8;

double currentStamp();
double stampOf(const platform::RecordFile& file, qsizetype stampOffset);
bool isIntact(const platform::RecordFile& file, qsizetype stampOffset);
bool isIntact(const Session& session, const DataFile& file);  // the same for a file of the session's configuration
// Renews the checksum after a change. The time stamp stays.
void updateChecksum(platform::RecordFile& file, qsizetype stampOffset);

// Writes the beginning of a data file's header: model, dates and version.
void writeHeaderStart(platform::Record& header, const QString& model);
// Returns the whole header of a settings file, with the current time as its stamp and no checksum yet.
platform::Record settingsHeader(const RegisterFacts& registerFacts, const QString& version, int itemCount);
void updateChangeDate(platform::RecordFile& file);
QDate creationDate(const platform::RecordFile& file);

}  // namespace configurator
