#pragma once

#include <optional>

#include "platform/numbers.h"

// The top-up service takes the departments from 24 to 32 for itself; their articles move to those below.
namespace companion {

inline constexpr int firstTopUpDepartment = 24;
inline constexpr int topUpDepartments = 9;

// None for a text that names no department below them.
inline std::optional<int> substituteDepartment(const QString& text) {
  const QString number = text.trimmed();
  const double department = platform::leadingNumber(number);
  if (number.isEmpty() || !number.front().isDigit() || department > firstTopUpDepartment - 1)
    return {};
  return platform::toInt16(department);
}

}  // namespace companion
