#pragma once

#include "configurator/core/mover.h"
#include "configurator/databases/engine/losses.h"

namespace configurator {

Outcome downloadBarCodePlu(Session& session, Progress& progress);
// If the register's memory is full, the PLUs that were not sent are listed in ListaPLUBCR.txt in the program's folder.
Outcome uploadBarCodePlu(Session& session, Progress& progress);

// Looks for any bar-code PLU on the register. Returns Nothing only if the register clearly has none, and Perhaps if it
// refuses to tell. Throws NoAnswerError if the register does not answer. If the link is lost during a transfer, the
// program ends instead.
Finding findPluOnRegister(Session& session);
// Returns at least how many PLUs only the register has, and not the open configuration. 0: probably none. nullopt:
// there may be some. Reads the register's PLUs for five seconds at most, or for one second if they are many and take as
// much memory as those of the configuration. If there are more, the memory that they take tells their number, or at
// least whether there may be some.
std::optional<int> countPluOnlyOnRegister(Session& session);

extern const Mover barCodePluMover;

}  // namespace configurator
