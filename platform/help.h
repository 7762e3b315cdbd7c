#pragma once

#include <QString>

namespace platform {

// Shows a help page in a window of its own and returns at once. Whatever extension the file's name has, the page is the
// HTML file of that name. Returns false if there is none.
bool openHelp(const QString& helpFile);

}  // namespace platform
