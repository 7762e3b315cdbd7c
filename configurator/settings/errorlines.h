#pragma once

#include "configurator/core/report.h"
#include "platform/numbers.h"

namespace configurator {

// How the routines that read and write parameters report an error: two lines in the main window's list, the first of
// them given here.
inline void listErrorLines(Session& session, const QString& headline, const platform::RunTimeError& error) {
  Q_EMIT session.log.listed(headline);
  Q_EMIT session.log.listed("    " + error.description());
}

// The same, and the usual line in the trace file.
inline void listError(Session& session, const QString& headline, const char* routine, const char* module,
                      const platform::RunTimeError& error) {
  listErrorLines(session, headline, error);
  report(session, {.name = routine, .module = module, .box = Trap::Box::None}, error);
}

// The routines that keep the receipt layout, those of the transition files among them, have a wording of their own.
inline void traceLayoutError(Session& session, const char* routine, const platform::RunTimeError& error) {
  report(session, {.name = routine, .module = "R_LAYOUTSC", .box = Trap::Box::None}, error);
}

inline void listLayoutError(Session& session, const char* routine, const platform::RunTimeError& error) {
  constexpr auto errorOccurred = Text{543};
  const QString where = QString("    (%1) ").arg(routine) + session.texts.trimmed(errorOccurred);
  listErrorLines(session, where + platform::spaced(error.number()), error);
  traceLayoutError(session, routine, error);
}

}  // namespace configurator
