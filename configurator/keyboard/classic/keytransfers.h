#pragma once

#include "configurator/core/mover.h"

namespace configurator::classic {

// Descr.TAS of a model with push buttons, as a step of a whole transfer.
extern const Mover keyboardMover;

}  // namespace configurator::classic
