#pragma once

#include <QString>
#include <array>
#include <map>

#include "simulator/factory/profiles.h"

namespace simulator {

struct FactoryKey {
  std::array<QString, 2> functions;  // of both layers: parameter and function, two hexadecimal digits each
  bool fixed = false;                // a digit: nobody may change it or its level
};

// By their numbers.
std::map<int, FactoryKey> factoryKeys(const std::vector<KeyGroup>& groups, int departments);

}  // namespace simulator
