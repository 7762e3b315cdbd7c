#pragma once

#include "configurator/databases/engine/format.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// The formats of a register's databases, that is, their sizes, such as the number of records and the length of a
// description. A configuration can have them in its file Descr.QZV.
namespace configurator {

constexpr int FormatsRefused = 2;
constexpr int NotReadyForFormatting = -5;

// Reads the sizes of the register's databases into the configuration's Descr.QZV. Returns 0 after success,
// FormatsRefused if the register refuses to report a size, and -1 after any other failure. An older file is replaced
// only after all sizes were read.
ResultCode downloadFormats(Session& session, TransferProgress& progress);

// Gives the register's databases the sizes in the configuration's Descr.QZV, which clears these databases. Returns:
// 0: done
// -1: the configuration has no Descr.QZV
// -2: an error occurred, or the register did not answer
// FormatsRefused: the register refuses a size
// NotReadyForFormatting: Z reports must be run on the register first
// any other number: the register's error code
ResultCode clearAndFormatDatabases(Session& session, ClearingTracker& clearingTracker, TransferProgress& progress);

// Returns the sizes and fields that a database has on the linked register. nullopt: the register lacks the database,
// has not formatted it or does not report its sizes. Throws NoAnswerError if the register does not answer.
std::optional<Format> currentFormat(Session& session, const Database& database);
// Returns the sizes and fields that a database will have on the register after clearAndFormatDatabases(). Sizes that
// Descr.QZV contains, such as the number of records, are taken from there. All other sizes are usually those that the
// register has now. `storedFormat` is the format in the database's data file, for sizes that neither of them has.
Format plannedFormat(Session& session, const Database& database, const Format& storedFormat);

bool isFormatsFileComplete(const Session& session);

// How many price lists the open configuration's register can have. 0: unknown, for example because the configuration
// has no Descr.QZV.
int maxPriceLists(const Session& session);

// Reads from Descr.QZV the lowest lengths that descriptions may have, and stores these limits in the session. The
// editors refuse shorter descriptions.
void loadMinDescriptionLengths(Session& session);

}  // namespace configurator
