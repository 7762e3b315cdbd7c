#pragma once

#include "configurator/databases/engine/format.h"
#include "platform/errors.h"

namespace configurator {

enum class RequestedBy { Transfer, Editor };

enum class Found {
  Present,
  Absent,
  NotFormatted,
  Unreadable,  // the register was silent, or has the database but refused a question about it
};

// What the linked register reports about a database.
struct Probe {
  Found found = Found::Present;
  Format format{};
  int code = 0;  // the register's code if `found` is Unreadable
  int toleratedRefusal =
      0;  // code of a refused question that is not essential: the format's name, newer numbers, totals
};
Probe probeRegister(Session& session, const Database& database, RequestedBy requestedBy = RequestedBy::Transfer);
// Asks the register for all sizes and fields of the database, even if the length of the descriptions is 0.
// probeRegister() may stop there and return NotFormatted. Adds no line to the main window's list.
Probe probeRegisterWithoutLog(Session& session, const Database& database);
// Shows a box if the probe found that the register lacks the database, or has not formatted it. No box appears if the
// description of the database has no text for it.
void showAbsence(const Session& session, const Database& database, const Probe& probe);

// For use during a transfer: throws Silence if the register does not answer. nullopt if it does not have the database,
// or refuses to report its sizes.
std::optional<Format> formatOnRegister(Session& session, const Database& database);

// For the check before an upload. nullopt if the register does not report the sizes of the database. A lost link ends
// the program.
std::optional<Format> formatForUpload(Session& session, const Database& database);

// Reports an error in a routine that asks for the sizes of a database, or that reads from the files what the register
// itself keeps with a record, such as the balance of an account.
void logAndShowFailure(Session& session, const Database& database, const char* routine,
                       const platform::RunTimeError& error);

common::Command command(const Database& database, Protocol::Operation operation);

}  // namespace configurator
