#pragma once

#include <QString>

namespace simulator {

// Whether the text has nothing but digits and at most one decimal sign. maxDigitsOrZero 0: any number of digits.
bool isWholeOrFractionalNumber(const QString& text, int maxDigitsOrZero);

}  // namespace simulator
