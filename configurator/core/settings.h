#pragma once

#include "configurator/core/session.h"

// Settings that are kept in INI files.
namespace configurator {

void readPort(Session& session, const QString& file);  // from the suite's file
void readBarCodeReaderPlace(Session& session, const QString& file);
[[nodiscard]] bool writeBarCodeReaderPlace(const Session& session, const QString& file);

}  // namespace configurator
