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

// Gives the register's databases the configuration's formats, which clears them all. Returns 0; -1 if the configuration
// has no formats; FormatsRefused if the register refuses a value; NotReadyForFormats; -2 if an error occurred;
// otherwise the register's code.
int formatRegister(Session& session, Clearance& clearance, TransferProgress& progress);

// The format that a database has on the linked register; nullopt: the register has not formatted it.
std::optional<Format> currentFormat(Session& session, const Database& database);
// The format that the database will have on the register after formatRegister(). Sizes that Descr.QZV does not set are
// taken from the register or, if the register has not formatted the database yet, from the database's own file.
Format plannedFormat(Session& session, const Database& database);

bool hasAllFormats(const Session& session);  // whether Descr.QZV has a record for each item

// How many price lists the open configuration's register can have. 0: unknown, as the configuration has no formats.
int mostPriceLists(const Session& session);

// Reads from the open configuration's formats how many characters a description must have at least in each database,
// and stores these limits in the session.
void takeDescriptionLimits(Session& session);

}  // namespace configurator
