#pragma once

#include "configurator/core/mover.h"

// For downloads and uploads of a whole configuration. A Mover has the functions that transfer one data file; each
// parameter table has a file of its own.
namespace configurator {

extern const Mover levelsMover;
extern const Mover tablesMover;
extern const Mover variantsMover;

}  // namespace configurator
