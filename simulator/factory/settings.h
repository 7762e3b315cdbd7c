#pragma once

#include <vector>

#include "simulator/factory/profiles.h"

// The parameters of a new register, with their limits.
namespace simulator {

struct FactoryParameter {
  const char* kind;
  int first, last;       // identifiers
  const char* value;     // several, separated by "|", take turns
  int minimum, maximum;  // of a number; a text's longest length and a register's digits are the maximum
  quint32 traits = 0;    // of the models that have it; 0: all
  bool locked = false;   // can be read only
};

std::vector<FactoryParameter> factoryParameters(const Profile& profile);

}  // namespace simulator
