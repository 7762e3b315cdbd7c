#pragma once

#include "configurator/core/mover.h"

namespace configurator::classic {

// Uploads and downloads the keys of the models with push buttons. A configuration keeps these keys in Descr.TAS.
extern const Mover keyboardMover;

}  // namespace configurator::classic
