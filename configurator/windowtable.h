#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// Lists the windows that the main window opens. It cannot include them itself, because their folders depend on its own.
WindowTable windowTable();

}  // namespace configurator
