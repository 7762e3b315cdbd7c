#pragma once

#include <optional>

#include "common/settings.h"

// Reads the texts of the two INI files that hold the suite's language and port. A syntax error is reported even if it
// stands in a section that this program does not need.
namespace memory_tools {

// Reads the language code from the text of an INI file and stores it in `language`. Returns false if the text is empty
// or has a syntax error. If the code stands before the error, it is stored nevertheless.
bool parseLanguage(const QString& fileText, QString& language);
std::optional<common::PortSettings> parsePortFile(const QString& fileText);  // nullopt: no text, or a syntax error

}  // namespace memory_tools
