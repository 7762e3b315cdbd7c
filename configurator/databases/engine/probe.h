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
  // The register's code if it refused a question that is not essential, such as that for the format's name.
  int toleratedRefusal = 0;
};
// Asks the register for the sizes and fields of the database. If the database cannot be used, the main window's list
// usually gets a line that says why.
Probe probeRegister(Session& session, const Database& database, RequestedBy requestedBy = RequestedBy::Transfer);
// Asks the same as for a transfer, but never returns NotFormatted: it goes on if the length of the descriptions is 0.
Probe probeRegisterWithoutLog(Session& session, const Database& database);
// Shows a box if the probe found that the register lacks the database, or has not formatted it. No box appears if the
// description of the database has no text for it.
void showAbsence(const Session& session, const Database& database, const Probe& probe);

// For use during a transfer: throws Silence if the register does not answer. nullopt if it does not have the database,
// or refuses to report its sizes.
std::optional<Format> formatOnRegister(Session& session, const Database& database);

// Returns the register's format for the check before an upload. nullopt if the register lacks the database, has not
// formatted it or does not report its sizes. A lost link ends the program.
std::optional<Format> formatOnRegisterOrShowError(Session& session, const Database& database);

// Reports an error in a routine that asks for the sizes of a database, or in one that reads the state of a record from
// the files, such as the balance of an account.
void logAndShowFailure(Session& session, const Database& database, const char* routine,
                       const platform::RunTimeError& error);

common::Command command(const Database& database, Protocol::Operation operation);

}  // namespace configurator
