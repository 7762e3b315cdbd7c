#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Resets session.facts, and reads the register's model and releases into it. Throws Silence.
void identify(Session& session);

// Stores in session.facts.pending which reports are pending, and shows them in the main window's list. `state` is the
// text that the register reports about this.
void decodePendingReports(Session& session, const QString& state);

}  // namespace configurator
