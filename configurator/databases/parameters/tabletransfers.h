#pragma once

#include "configurator/core/mover.h"

// For downloads and uploads of a whole configuration: a Mover for each parameter table.
namespace configurator {

extern const Mover levelsMover;
extern const Mover tablesMover;
extern const Mover variantsMover;

}  // namespace configurator
