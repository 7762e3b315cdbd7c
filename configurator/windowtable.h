#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// Returns the functions that the main window needs from other source folders, for example to open their windows. The
// main window cannot include the headers of these folders, because that would be a circular dependency.
WindowTable windowTable();

}  // namespace configurator
