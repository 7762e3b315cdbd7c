#pragma once

#include <optional>

#include "common/settings.h"

// Where the register is: the suite's file says so, and only without that one the program's own.
namespace plu_manager {

using common::PortSettings;

std::optional<PortSettings> readSuitePort();  // none: the suite has no such file
std::optional<PortSettings> readOwnPort();    // the same
void writeOwnPort(const PortSettings& port);

}  // namespace plu_manager
