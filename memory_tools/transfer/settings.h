#pragma once

#include <optional>

#include "common/settings.h"

// Reads the suite's two INI files strictly: a syntax error anywhere counts, and every value is checked.
namespace memory_tools {

// Returns false for a syntax error or an empty text. A language code that stood before the error is used all the same.
bool parseLanguage(const QString& text, QString& language);
std::optional<common::PortSettings> parsePort(const QString& text);  // nullopt for the same faults

}  // namespace memory_tools
