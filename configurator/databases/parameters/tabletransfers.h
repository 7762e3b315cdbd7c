#pragma once

#include "configurator/core/mover.h"

// The Movers that download and upload the parameter tables. Each table has a data file of its own.
namespace configurator {

extern const Mover levelsMover;
extern const Mover tablesMover;
extern const Mover modifiersMover;

}  // namespace configurator
