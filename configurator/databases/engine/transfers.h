#pragma once

#include <QStringList>

#include "configurator/core/mover.h"
#include "configurator/databases/engine/database.h"
#include "platform/record.h"

namespace configurator {

struct Format;

// What a transfer has to do besides moving the records as they are.
struct Extras {
  // Between the register and what the file has before its records. Refusals go into the tally.
  void (*readPreamble)(Session& session, platform::Record& preamble, Progress& progress, Tally& tally) = nullptr;
  void (*sendPreamble)(Session& session, const platform::Record& preamble, Progress& progress, Tally& tally) = nullptr;
  // To the register. False: it does not know what the record holds, and gets an empty one, so that none of a former
  // configuration stays in its place.
  bool (*adapt)(const Session& session, const Format& file, QStringList& texts) = nullptr;
  Text lacking{};  // opens the line that names such a record
  // Registers have no order that clears these records alone. Unless their formats have done it, the load empties those
  // beyond the file's last one, which may be a former shop's.
  bool emptiesRest = false;
};

// The whole database between the register and the open configuration's file. Records that the register refuses are
// named in the log and do not end a transfer; a lost link ends the program.
Outcome downloadDatabase(Session& session, const Database& database, Progress& progress, const Extras& extras = {});
Outcome uploadDatabase(Session& session, const Database& database, Progress& progress, const Extras& extras = {});

// Whether the register has nothing in the database; its first record speaks for all. Within a transfer, which silence
// ends.
bool holdsNothing(Session& session, const Database& database);

// Whether the open configuration's file, and its side file, is as long as its header says.
bool isWhole(Session& session, const Database& database);

}  // namespace configurator
