#pragma once

#include "configurator/core/mover.h"

// The settings files with the texts of the receipt and how they are printed, as steps of a whole transfer.
namespace configurator::receipt {

extern const Mover descriptorsMover;
extern const Mover numbersMover;

}  // namespace configurator::receipt
