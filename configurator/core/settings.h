#pragma once

#include "configurator/core/session.h"

// Settings that are kept in INI files.
namespace configurator {

void readPort(Session& session, const QString& file);  // file: shared by all programs of the suite
void readReaderConnection(Session& session, const QString& file);
[[nodiscard]] bool writeReaderConnection(const Session& session, const QString& file);

}  // namespace configurator
