#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// What the folders of the program add to its main window: a line for each window that it opens.
Additions additions();

}  // namespace configurator
