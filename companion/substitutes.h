#pragma once

#include <optional>

#include "companion/words.h"

// The top-up service takes the departments from 24 to 32 for itself; their articles move to those below.
namespace companion {

inline constexpr int firstTopUpDepartment = 24;
inline constexpr int topUpDepartments = 9;

// None for a text that is no department below them.
inline std::optional<int> substituteDepartment(const QString& text) {
  bool isNumber = false;
  const int department = text.toInt(&isNumber);
  return isNumber && department >= 0 && department < firstTopUpDepartment ? std::optional(department) : std::nullopt;
}

inline constexpr Words substitutesRule{"Reparti ammessi : 0 - 23", "Departments allowed : 0 - 23"};

}  // namespace companion
