#pragma once

#include <span>

// What the databases of a new register hold.
namespace simulator {

struct FactoryRecord {
  int databaseNumber;
  int type;    // 0: all types
  int number;  // 0: all records; a later row can change one of them
  const char* italian;
  const char* english;
  const char* fields;               // separated by ";"; "*" is the name above, "#" the number
  const char* shortName = nullptr;  // the name for a register whose names are short
};

std::span<const FactoryRecord> factoryRecords();

}  // namespace simulator
