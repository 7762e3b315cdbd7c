#pragma once

#include "configurator/core/mover.h"

// The parameter tables as steps of a whole transfer.
namespace configurator {

extern const Mover levelsMover;
extern const Mover tablesMover;
extern const Mover variantsMover;

}  // namespace configurator
