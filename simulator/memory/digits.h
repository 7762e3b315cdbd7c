#pragma once

#include <QString>

namespace simulator {

// Whether the text has digits, at most one decimal separator and nothing else. If the maximum is 0, it may have any
// number of digits.
bool isNumber(const QString& text, int maxDigits);

}  // namespace simulator
