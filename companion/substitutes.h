#pragma once

#include <optional>

#include "companion/words.h"

// The top-up service for mobile phones reserves the departments 24 to 32. The articles in these departments move to
// lower ones, which the user chooses.
namespace companion {

inline constexpr int firstTopUpDepartment = 24;
inline constexpr int topUpDepartmentCount = 9;

inline std::optional<int> parseSubstituteDepartment(const QString& text) {
  bool isNumber = false;
  const int department = text.toInt(&isNumber);
  return isNumber && department >= 0 && department < firstTopUpDepartment ? std::optional(department) : std::nullopt;
}

inline constexpr Words substitutesRule{"Reparti ammessi : 0 - 23", "Departments allowed : 0 - 23"};

}  // namespace companion
