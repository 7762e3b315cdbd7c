#pragma once

#include "configurator/core/session.h"

namespace configurator {

// Fills session.facts with what the register reports about itself when the link opens. Throws Silence.
void identify(Session& session);

// Decodes the register's state into session.facts.pending and shows it in the main window's list.
void decodePendingReports(Session& session, const QString& state);

}  // namespace configurator
