#pragma once

#include "configurator/databases/engine/format.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// The formats of a register's databases, that is, their sizes, such as the number of records and the length of a
// description. A configuration keeps them in Descr.QZV.
namespace configurator {

constexpr int FormatsRefused = 2;
constexpr int NotReadyForFormats = -5;

// Reads the sizes of the register's databases into the configuration's Descr.QZV. Returns 0 if this is done,
// FormatsRefused if the register does not report them, and -1 after any other failure. An older file is replaced only
// by a complete one.
int downloadFormats(Session& session, TransferProgress& progress);

// Gives the register's databases the sizes in the configuration's Descr.QZV. This deletes all their records. Returns:
// 0: done
// -1: the configuration has no Descr.QZV
// -2: an error occurred, or the register did not answer
// FormatsRefused: the register refuses a size
// NotReadyForFormats: Z reports must be run on the register first
// any other number: the register's error code
int formatRegister(Session& session, ClearingWatch& clearingWatch, TransferProgress& progress);

// Returns the sizes and fields that a database has on the linked register. nullopt: the register does not report them,
// or has not formatted the database.
std::optional<Format> currentRegisterFormat(Session& session, const Database& database);
// Returns the sizes and fields that a database will have on the register after formatRegister(). Each size is looked up
// in Descr.QZV, then on the register, then in the database's own data file. For keys, the register is not asked.
Format plannedFormat(Session& session, const Database& database);

bool isFormatsFileComplete(const Session& session);  // whether Descr.QZV has a record for each item

// How many price lists the open configuration's register can have. 0: unknown, for example because the configuration
// has no Descr.QZV.
int maxPriceLists(const Session& session);

// Reads from Descr.QZV how short a description may be in each database, and stores these limits in the session. The
// editors refuse shorter descriptions.
void readStoredMinDescriptionLengths(Session& session);

}  // namespace configurator
