#pragma once

#include <QString>

namespace simulator {

// Digits with one decimal sign at most. A limit of 0 is none.
bool isNumber(const QString& text, int mostDigits);

}  // namespace simulator
