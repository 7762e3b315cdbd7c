#pragma once

#include <QString>

namespace simulator {

// Whether the text has nothing but digits and at most one decimal sign. mostDigits 0: any number of digits.
bool isDecimalNumber(const QString& text, int mostDigits);

}  // namespace simulator
