#pragma once

#include <QByteArray>

#include "configurator/core/session.h"

namespace configurator {

// Reads the VAT rates from the register and returns the command that sends them back unchanged. Some registers need
// this command before the link is closed. The command is empty if a rate could not be read.
QByteArray buildVatRatesCommand(Session& session);

}  // namespace configurator
