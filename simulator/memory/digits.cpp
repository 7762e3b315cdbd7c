#include "simulator/memory/digits.h"

namespace simulator {

bool isNumber(const QString& text, int maxDigitsOrZero) {
  int found = 0;
  int signs = 0;
  for (const QChar character : text) {
    if (character >= u'0' && character <= u'9')
      ++found;
    else if (character == u',' || character == u'.')
      ++signs;
    else
      return false;
  }
  return found > 0 && signs <= 1 && (maxDigitsOrZero == 0 || found <= maxDigitsOrZero);
}

}  // namespace simulator
