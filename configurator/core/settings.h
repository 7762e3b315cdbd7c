#pragma once

#include "configurator/core/session.h"

// The settings files that the program reads and writes beside its data.
namespace configurator {

void LEGGIINIFILE(Session& session, const QString& file);  // the port, from the suite's file
void LEGGIBCRFILE(Session& session, const QString& file);  // the place of the bar-code reader
[[nodiscard]] bool SCRIVIBCRFILE(const Session& session, const QString& file);

}  // namespace configurator
