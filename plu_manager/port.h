#pragma once

#include <optional>

#include "common/settings.h"

// The port settings. The program's own file is read only if the suite has no such file.
namespace plu_manager {

using common::PortSettings;

std::optional<PortSettings> readSuitePort();  // nullopt: the file does not exist
std::optional<PortSettings> readOwnPort();    // nullopt: the file does not exist
void writeOwnPort(const PortSettings& port);

}  // namespace plu_manager
