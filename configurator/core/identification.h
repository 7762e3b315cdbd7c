#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Resets session.facts, and reads the register's model and releases into it. Throws Silence if the register does not
// answer.
void identify(Session& session);

// Decodes `state`, the text in which the register reports which Z reports are pending. Stores the result in
// session.facts.pending, and writes lines about the reports to the main window's list.
void updateAndLogPendingZReports(Session& session, const QString& state);

}  // namespace configurator
