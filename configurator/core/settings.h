#pragma once

#include "configurator/core/session.h"

// The settings files that the program reads and writes beside its data.
namespace configurator {

void readPort(Session& session, const QString& file);         // the port, from the suite's file
void readReaderPlace(Session& session, const QString& file);  // the place of the bar-code reader
[[nodiscard]] bool writeReaderPlace(const Session& session, const QString& file);

}  // namespace configurator
