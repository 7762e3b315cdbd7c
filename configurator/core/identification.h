#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Resets session.registerFacts, and reads the register's model and releases into it. Throws NoAnswerError if the
// register does not answer.
void readRegisterFacts(Session& session);

// Updates session.registerFacts.zReports from `status`, the text in which the register reports which Z reports are
// pending. Also writes lines about these reports to the main window's list.
void updatePendingZReports(Session& session, const QString& status);

}  // namespace configurator
