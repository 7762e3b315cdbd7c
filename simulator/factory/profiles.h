#pragma once

#include <QString>
#include <span>
#include <vector>

// What tells one model from another: one row for each.
namespace simulator {

// A stretch of keys with the number by which it is asked for.
struct KeyGroup {
  int number;
  int first, count;
  std::vector<int> missing = {};  // numbers that have no key: hidden, and permitted to nobody
};

struct Profile {
  const char* model;
  const char* identity;    // a letter, then the version
  const char* release;     // empty: the register does not tell it
  const char* lineWidths;  // characters on a line, for each font
  int prices;
  int vatLinks;  // 2: services have a rate of their own
  int textLength;
  int departments, internalPlus, barCodePlus, groups, operators, accounts, tickets;
  int cash;                      // Euro and currencies
  std::vector<int> adjustments;  // discounts and mark-ups, for each of their types
  std::vector<int> promotions;   // for each of their types
  std::vector<KeyGroup> keys;
};

std::span<const Profile> profiles();
const Profile& findProfile(const QString& model);  // InvalidCall when there is none

}  // namespace simulator
