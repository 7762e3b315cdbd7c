#pragma once

#include "configurator/tests/program.h"

namespace configurator::testing {

// Opens every editor that the main window offers for the open configuration, and has it save what it has read.
void saveInEveryEditor(const Program& program);

}  // namespace configurator::testing
