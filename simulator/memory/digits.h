#pragma once

#include <QString>

namespace simulator {

// Whether the text has digits, at most one decimal sign and nothing else. maxDigitsOrZero 0: any number of digits.
bool isNumber(const QString& text, int maxDigitsOrZero);

}  // namespace simulator
