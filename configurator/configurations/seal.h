#pragma once

#include <QDate>

#include "platform/recordfile.h"

// Each data file contains the time at which it was written, as a number that reads DDMMYYHHMM, and directly behind this
// stamp the file's checksum. datafiles.h tells where they stand.
namespace configurator {

class Session;
struct DataFile;
struct RegisterFacts;

inline constexpr qsizetype stampLength = 8;

double currentStamp();
double stampOf(const platform::RecordFile& file, qsizetype stampOffset);
bool isIntact(const platform::RecordFile& file, qsizetype stampOffset);
bool isIntact(const Session& session, const DataFile& file);  // the same for the open configuration's file
// Renews the checksum after a change. The time stamp stays.
void updateChecksum(platform::RecordFile& file, qsizetype stampOffset);

// Writes the beginning of a data file's header: model, dates and version.
void beginHeader(platform::Record& header, const QString& model);
// The whole header of a settings file, with the current time as its stamp and no checksum yet.
platform::Record settingsHeader(const RegisterFacts& facts, const QString& version, int items);
void setChangeDateToToday(platform::RecordFile& file);
QDate dayOfCreation(const platform::RecordFile& file);

}  // namespace configurator
