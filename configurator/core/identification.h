#pragma once

#include "configurator/core/session.h"

namespace configurator {

// What the register says of itself when the link opens, as RegisterFacts keep it. Throws Silence.
void identify(Session& session);

// Decodes the machine state and shows it in the progress lines.
void readPendingReports(Session& session, const QString& state);

}  // namespace configurator
