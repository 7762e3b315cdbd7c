#pragma once

#include <QString>

namespace platform {

// Shows a help file of the suite in a window of its own and returns at once. The pages lie where the file is named, as
// HTML of the same name. False when there is no such page.
bool openHelp(const QString& helpFile);

}  // namespace platform
