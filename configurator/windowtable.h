#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// Returns the functions with which the main window opens the windows of other folders. The main window cannot include
// the headers of these windows, because that would be a circular dependency.
WindowTable windowTable();

}  // namespace configurator
