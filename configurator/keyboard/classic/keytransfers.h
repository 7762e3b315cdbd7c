#pragma once

#include "configurator/core/mover.h"

namespace configurator::classic {

// Transfers Descr.TAS of a model with push buttons.
extern const Mover keyboardMover;

}  // namespace configurator::classic
