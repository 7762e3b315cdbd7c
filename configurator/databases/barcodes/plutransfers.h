#pragma once

#include "configurator/core/mover.h"

namespace configurator {

// All bar-code PLUs between the register and the open configuration.
Outcome downloadBarCodePlus(Session& session, Progress& progress);
// Those for which the register has no room are listed in ListaPLUBCR.txt beside the program.
Outcome uploadBarCodePlus(Session& session, Progress& progress);

bool hasBarCodePlus(Session& session);  // the register; within a transfer, which silence ends

extern const Mover barCodePluMover;

}  // namespace configurator
