#pragma once

#include <span>

// What the databases of a new register hold.
namespace simulator {

struct FactoryRecord {
  int database;
  int type;    // 0: every one
  int number;  // 0: every one that has no line of its own
  const char* italian;
  const char* english;
  const char* fields;           // separated by ";"; "*" is the name above, "#" the number
  const char* brief = nullptr;  // in place of the name where there is no room for that
};

std::span<const FactoryRecord> factoryRecords();

}  // namespace simulator
