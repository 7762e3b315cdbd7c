#pragma once

#include "configurator/core/mover.h"

// The functions that transfer the two settings files with texts and with numbers. Both files contain the receipt's
// header: its texts, and numbers such as the font of each line.
namespace configurator::receipt {

extern const Mover descriptorsMover;
extern const Mover numbersMover;

}  // namespace configurator::receipt
