#pragma once

#include <QString>
#include <span>
#include <vector>

// How the simulated models differ: each model has a `Profile`.
namespace simulator {

// A group of keys with consecutive numbers. `number` is the number of the group itself: with this number, a program
// asks the register whether it has these keys.
struct KeyGroup {
  int number;
  int first, count;
  std::vector<int> missingKeys = {};  // numbers without a key, which the register reports as hidden
};

struct Profile {
  const char* model;
  const char* firmwareVersion;  // such as "V1.30"
  const char* firmwareRelease;  // empty: the register does not tell it
  const char* lineLengths;      // characters on a line, for each font
  int priceCount;
  int vatLinkCount;  // 2: services have a rate of their own
  int textLength;
  int departmentCount, internalPluCount, barCodePluCount, groupCount, operatorCount, accountCount, ticketCount;
  int currencyCount;                  // Euro and currencies
  std::vector<int> adjustmentCounts;  // discounts and mark-ups, for each of their types
  std::vector<int> promotionCounts;   // for each of their types
  std::vector<KeyGroup> keyGroups;
};

std::span<const Profile> profiles();
const Profile& findProfile(const QString& model);  // throws InvalidCall if there is none

}  // namespace simulator
