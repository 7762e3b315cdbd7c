#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// A line for each window that the main window opens; they live in folders that it does not know.
WindowTable windowTable();

}  // namespace configurator
