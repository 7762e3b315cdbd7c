#pragma once

#include <QString>
#include <array>
#include <map>

#include "simulator/factory/profiles.h"

namespace simulator {

struct FactoryKey {
  std::array<QString, 2> functions;  // in both layers: parameter and function, two hexadecimal digits each
  bool isFixed = false;              // the key of a digit, which must not be changed
};

// Returns the keys of a new register, by key number. The departments get the keys that have no other function, as long
// as there are any.
std::map<int, FactoryKey> factoryKeys(const std::vector<KeyGroup>& groups, int departmentCount);

}  // namespace simulator
