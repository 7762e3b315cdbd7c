#pragma once

#include <QString>

namespace simulator {

// Whether the text consists of digits and at most one decimal separator. `maxDigits` is the highest number of digits
// that is allowed; 0: any number.
bool isNumber(const QString& text, int maxDigits);

}  // namespace simulator
