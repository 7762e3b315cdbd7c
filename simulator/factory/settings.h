#pragma once

#include <vector>

#include "simulator/factory/profiles.h"

namespace simulator {

struct FactoryParameter {
  const char* kind;
  int firstIdentifier, lastIdentifier;  // of the parameters that this row sets
  const char* value;                    // several values, separated by "|", are used in turn
  int minimum, maximum;     // of a number; for a text, the maximum is its length, for a totalizer its digits
  quint32 traits = 0;       // of the models that have it; 0: all
  bool isReadOnly = false;  // can only be read
};

std::vector<FactoryParameter> factoryParameters(const Profile& profile);

}  // namespace simulator
