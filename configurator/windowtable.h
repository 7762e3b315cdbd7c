#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// Returns what the main window needs to open the other windows. Their folders depend on the main window's folder, so it
// must not include their headers.
WindowTable windowTable();

}  // namespace configurator
