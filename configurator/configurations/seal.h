#pragma once

#include <QDate>

#include "platform/recordfile.h"

// Each data file carries the time at which it was written, as a number that reads DDMMYYHHMM, and directly behind it
// its checksum. Where they stand is told by datafiles.h.
namespace configurator {

class Session;
struct DataFile;
struct RegisterFacts;

inline constexpr qsizetype stampLength = 8;

double currentStamp();
double stampOf(const platform::RecordFile& file, qsizetype stampPlace);
bool isIntact(const platform::RecordFile& file, qsizetype stampPlace);
bool isIntact(const Session& session, const DataFile& file);  // the same for the open configuration's file
void seal(platform::RecordFile& file, qsizetype stampPlace);  // after a change; the time stays

// Model, dates and version, with which the header of every data file begins.
void beginHeader(platform::Record& header, const QString& model);
// The whole header of a settings file, stamped now and not yet sealed.
platform::Record settingsHeader(const RegisterFacts& facts, const QString& version, int items);
void setDayOfChange(platform::RecordFile& file);  // to today
QDate dayOfCreation(const platform::RecordFile& file);

}  // namespace configurator
