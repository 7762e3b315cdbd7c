#pragma once

#include "configurator/core/report.h"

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

}  // namespace configurator
