#pragma once

#include <QByteArray>

#include "configurator/core/session.h"

namespace configurator {

// The command that repeats the register's own VAT rates to it at the end of the work; empty unless all were read.
QByteArray vatRatesCommand(Session& session);

}  // namespace configurator
