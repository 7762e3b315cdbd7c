#pragma once

#include "configurator/core/mover.h"

// The five settings files as steps of a whole transfer.
namespace configurator {

extern const Mover flagsMover;
extern const Mover descriptorsMover;
extern const Mover datesMover;
extern const Mover numbersMover;
extern const Mover totalizersMover;

// What follows them in an upload.
extern const Mover lateDescriptorsMover;  // those that a register takes only when it has its numbers
extern const Mover newHeaderMover;        // tells a register that works that way to take its new receipt header

}  // namespace configurator
