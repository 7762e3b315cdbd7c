#pragma once

#include "configurator/core/mover.h"

// The transfer steps of the two settings files that hold the receipt's texts and how they are printed.
namespace configurator::receipt {

extern const Mover descriptorsMover;
extern const Mover numbersMover;

}  // namespace configurator::receipt
