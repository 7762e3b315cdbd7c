#pragma once

#include "simulator/register.h"

namespace configurator::testing {

// The first shop's register is as far from the factory's as can be: longest texts, accents, largest amounts. The other
// shop's differs from it everywhere, and has other dimensions where the model lets them be chosen.
enum class Shop { First, Other };

// Everything goes through the register's own checks, and nothing through the program.
void setUp(simulator::Register& ecr, Shop shop);

}  // namespace configurator::testing
