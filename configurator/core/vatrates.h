#pragma once

#include <QByteArray>

#include "configurator/core/session.h"

namespace configurator {

// Returns the command that sends the register its own VAT rates again, as is needed at the end of the work. Empty if
// one of them could not be read.
QByteArray vatRatesCommand(Session& session);

}  // namespace configurator
