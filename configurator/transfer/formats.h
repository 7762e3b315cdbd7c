#pragma once

#include "configurator/databases/engine/format.h"
#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// What the databases of a register are formatted with, and Descr.QZV, which keeps it in a configuration.
namespace configurator {

constexpr int FormatsRefused = 2;
constexpr int NotReadyForFormats = -5;

// From the register into the configuration. 0; FormatsRefused; -1: it broke off. A file that is there already
// stays unless the new one is complete.
int downloadFormats(Session& session, TransferProgress& progress);

// Formats the register's databases as the configuration has them, which empties them all. 0; -1: there is no file;
// FormatsRefused, of a value; NotReadyForFormats; otherwise what it answered, or -2: it broke off.
int formatRegister(Session& session, Clearance& clearance, TransferProgress& progress);

// How the linked register has formatted a database; nothing where it has not.
std::optional<Format> currentFormat(Session& session, const Database& database);
// What its database will hold when it has been formatted so. The file of formats does not set all of it, and the
// register keeps the rest; of one that has not been formatted yet, only the database's own file can tell.
Format plannedFormat(Session& session, const Database& database);

bool hasAllFormats(const Session& session);  // whether the file has a record for each item

// How many price lists the open configuration's register can have. 0: it has no formats, which tell it.
int mostPriceLists(const Session& session);

// The least lengths of descriptions, as the open configuration's register wants them.
void takeDescriptionLimits(Session& session);

}  // namespace configurator
