#pragma once

#include "configurator/core/mover.h"

// textParametersMover transfers the settings file with texts, numericParametersMover the settings file with numbers.
// Each file has a part of the receipt's header: its texts, or numbers such as the font of each line.
namespace configurator::receipt {

extern const Mover textParametersMover;
extern const Mover numericParametersMover;

}  // namespace configurator::receipt
