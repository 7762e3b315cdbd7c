#pragma once

#include "configurator/core/report.h"
#include "platform/numbers.h"

namespace configurator {

inline void addErrorToList(Session& session, const QString& headline, const platform::RunTimeError& error) {
  Q_EMIT session.log.lineAdded(headline);
  Q_EMIT session.log.lineAdded("    " + error.description());
}

inline void reportError(Session& session, const QString& headline, const char* routine, const char* module,
                        const platform::RunTimeError& error) {
  addErrorToList(session, headline, error);
  report(session, {.routine = routine, .module = module, .box = ErrorContext::Box::None}, error);
}

// Writes an error in the receipt layout or in a pen drive's settings to the trace file. Both have the module name of
// the receipt layout there.
inline void traceSettingsError(Session& session, const char* routine, const platform::RunTimeError& error) {
  report(session, {.routine = routine, .module = "R_LAYOUTSC", .box = ErrorContext::Box::None}, error);
}

inline void reportSettingsError(Session& session, const char* routine, const platform::RunTimeError& error) {
  constexpr auto errorOccurred = Text{543};
  const QString headline = QString("    (%1) ").arg(routine) + session.texts.trimmed(errorOccurred);
  addErrorToList(session, headline + platform::withLeadingBlank(error.number()), error);
  traceSettingsError(session, routine, error);
}

}  // namespace configurator
