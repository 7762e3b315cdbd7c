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

// The keys of a new register by their numbers. Each department gets a key as long as there are free ones.
std::map<int, FactoryKey> factoryKeys(const std::vector<KeyGroup>& groups, int departmentCount);

}  // namespace simulator
