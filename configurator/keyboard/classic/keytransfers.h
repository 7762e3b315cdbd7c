#pragma once

#include "configurator/core/mover.h"

namespace configurator::classic {

// Uploads and downloads the keys of a model with push buttons, which a configuration keeps in Descr.TAS.
extern const Mover keyboardMover;

}  // namespace configurator::classic
