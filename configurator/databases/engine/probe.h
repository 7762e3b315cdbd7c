#pragma once

#include "configurator/databases/engine/format.h"
#include "platform/errors.h"

namespace configurator {

enum class RequestedBy { Transfer, Editor };

enum class ProbeStatus {
  Present,
  Absent,
  NotFormatted,
  Unreadable,  // for example if the register was silent, or refused to report a size of the database
};

// What the linked register reports about a database.
struct Probe {
  ProbeStatus status = ProbeStatus::Present;
  Format format{};
  // The result code if the database is Unreadable. Absent: 0 if the register says that it lacks the database, or the
  // code with which it refuses to report this database alone.
  int code = 0;
  // The code with which the register refused a question that the program can do without, such as the question for the
  // format's name. 0: there was no such refusal.
  int toleratedRefusal = 0;
};
// Asks the register for the sizes and fields of the database. If the length of the descriptions is 0, the result can be
// NotFormatted, see FormatTable::needsDescriptionLength. If the database cannot be used, the main window's list usually
// gets a line that says why.
Probe probeRegister(Session& session, const Database& database, RequestedBy requestedBy = RequestedBy::Transfer);
// Like probeRegister(), but never returns NotFormatted, and writes nothing to the main window's list.
Probe probeRegisterWithoutLog(Session& session, const Database& database);
// Shows a box if the register lacks the database or has not formatted it. The text of the box is AbsenceTexts::boxText.
// If this text is empty, no box appears.
void warnIfAbsent(const Session& session, const Database& database, const Probe& probe);

// Returns the format that the database has on the register. nullopt if the register lacks the database or refuses to
// report its sizes. Throws NoAnswerError if the register does not answer. If the connection drops during a transfer,
// the user gets a message, and the program ends.
std::optional<Format> formatFromRegister(Session& session, const Database& database);

// For the check before an upload: returns the format that the database has on the register. nullopt if the register
// lacks the database, has not formatted it or does not report its sizes, or if an error occurs. If the link is lost,
// the program ends.
std::optional<Format> formatOrWarn(Session& session, const Database& database);

// Writes the error to the trace file and shows it in a box.
void reportFailure(Session& session, const Database& database, const char* routine,
                   const platform::RunTimeError& error);

common::Command makeCommand(const Database& database, Protocol::Operation operation);

}  // namespace configurator
