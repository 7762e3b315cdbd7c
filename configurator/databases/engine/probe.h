#pragma once

#include "configurator/databases/engine/format.h"
#include "platform/errors.h"

namespace configurator {

enum class Asker { Transfer, Editor };

enum class Found {
  Present,
  Absent,
  NotFormatted,
  Untold,  // the register was silent, or has the database and refused a question about it
};

// What the linked register tells of a database.
struct Probe {
  Found found = Found::Present;
  Format format{};
  int code = 0;     // of the question that left it untold
  int lacking = 0;  // of a refused question that it can do without: its name, younger numbers, those about the totals
};
Probe probeRegister(Session& session, const Database& database, Asker asker = Asker::Transfer);
Probe askWholeFormat(Session& session, const Database& database);  // formatted or not, and without a line in the log
void tellLack(const Session& session, const Database& database, const Probe& probe);  // where that takes a box

// Within a transfer, which silence ends; none unless the register has the database.
std::optional<Format> formatOnRegister(Session& session, const Database& database);

// For a check before a load; none unless the register has the database. A lost link ends the program.
std::optional<Format> formatForLoad(Session& session, const Database& database);

// Tells of an error in one of the routines that ask for the format, or read a state from the files.
void reportFailure(Session& session, const Database& database, const char* routine,
                   const platform::RunTimeError& error);

common::Command command(const Database& database, Protocol::Operation operation);

}  // namespace configurator
