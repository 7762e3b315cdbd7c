#pragma once

#include <optional>

#include "common/settings.h"

// The port settings are read from TolvIta.ini, which all programs of the suite share. If that file does not exist, this
// program uses a file of its own.
namespace plu_manager {

using common::PortSettings;

std::optional<PortSettings> readSuitePortFile();  // nullopt: the file does not exist
std::optional<PortSettings> readOwnPortFile();    // nullopt: the file does not exist
void writeOwnPortFile(const PortSettings& port);

}  // namespace plu_manager
