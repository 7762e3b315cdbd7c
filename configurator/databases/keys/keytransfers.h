#pragma once

#include "configurator/core/mover.h"

namespace configurator {

extern const Mover accessKeysMover;  // Descr.PIA
extern const Mover touchKeysMover;   // the touch models' Descr.TAS, with the parameters that belong to the keyboard

}  // namespace configurator
