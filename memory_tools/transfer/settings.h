#pragma once

#include <optional>

#include "common/settings.h"

// The suite's two INI files as the memory transfer reads them: strictly, and with every value checked.
namespace memory_tools {

// False for a syntax error or a text without lines; a code that stood before the error is kept.
bool parseLanguage(const QString& text, QString& language);
std::optional<common::PortSettings> parsePort(const QString& text);  // nothing for the same faults

}  // namespace memory_tools
