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

// Returns the keys of a new register, by key number. First come functions such as the subtotal. The keys that are left
// select the departments: the first one department 1, the next one department 2, and so on.
std::map<int, FactoryKey> factoryKeys(const std::vector<KeyGroup>& groups, int departmentCount);

}  // namespace simulator
