#pragma once

#include "configurator/databases/engine/format.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// The formats of a register's databases. A configuration keeps them in Descr.QZV.
namespace configurator {

constexpr int FormatsRefused = 2;
constexpr int NotReadyForFormats = -5;

// Reads the formats from the register into the configuration. Returns 0, FormatsRefused, or -1 if the download broke
// off. An older file is replaced only by a complete one.
int downloadFormats(Session& session, TransferProgress& progress);

// Formats the register's databases as the configuration's Descr.QZV says. This deletes all their records. Returns:
// 0: done
// -1: the configuration has no Descr.QZV
// -2: an error occurred
// FormatsRefused: the register refuses a size
// NotReadyForFormats: Z reports must be run on the register first
// any other number: the register's error code
int formatRegister(Session& session, Clearance& clearance, TransferProgress& progress);

// The format that a database has on the linked register; nullopt: the register has not formatted it.
std::optional<Format> currentFormat(Session& session, const Database& database);
// The format that the database will have on the register after formatRegister(). Sizes that Descr.QZV does not set are
// taken from the register or, if the register has not formatted the database yet, from the database's own file.
Format plannedFormat(Session& session, const Database& database);

bool hasAllFormats(const Session& session);  // whether Descr.QZV has a record for each item

// How many price lists the open configuration's register can have. 0: unknown, as the configuration has no formats.
int mostPriceLists(const Session& session);

// Reads from Descr.QZV how short a description may be in each database, and stores these limits in the session. The
// editors refuse shorter descriptions.
void takeDescriptionLimits(Session& session);

}  // namespace configurator
