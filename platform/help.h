#pragma once

#include <QString>

namespace platform {

// Shows a help page in the help window and returns at once. The page is the HTML file with the given name, whose
// extension is ignored. Returns false if that HTML file does not exist.
bool openHelp(const QString& helpFile);

}  // namespace platform
