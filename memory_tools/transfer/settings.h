#pragma once

#include <optional>

#include "common/settings.h"

// Reads the suite's two INI files strictly: a syntax error in any section counts.
namespace memory_tools {

// Reads the language code from the text of an INI file and stores it in `language`. Returns false if the text is empty
// or has a syntax error. A code that stands before the error is stored even then.
bool parseLanguage(const QString& text, QString& language);
std::optional<common::PortSettings> parsePort(const QString& text);  // nullopt for the same faults

}  // namespace memory_tools
