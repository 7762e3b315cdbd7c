#include "simulator/memory/digits.h"

namespace simulator {

bool isNumber(const QString& text, int maxDigits) {
  int digitCount = 0;
  int separatorCount = 0;
  for (const QChar character : text) {
    if (character >= u'0' && character <= u'9')
      ++digitCount;
    else if (character == u',' || character == u'.')
      ++separatorCount;
    else
      return false;
  }
  return digitCount > 0 && separatorCount <= 1 && (maxDigits == 0 || digitCount <= maxDigits);
}

}  // namespace simulator
