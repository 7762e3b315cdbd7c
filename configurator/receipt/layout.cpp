#include "configurator/receipt/layout.h"

#include <algorithm>
#include <limits>

#include "platform/blanks.h"
#include "platform/numbers.h"

namespace configurator::receipt {

int Value::toNumber() const {
  if (platform::trimBlanks(text).isEmpty())
    return defaultNumber;
  using Limit = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<qint64>(platform::leadingInteger(text), Limit::min(), Limit::max()));
}

bool Layout::hasShortHeader() const {
  return platform::leadingInteger(receiptHeaderLineCount) == 7;
}

bool Layout::hasLongHeader() const {
  return platform::leadingInteger(receiptHeaderLineCount) == 15;
}

}  // namespace configurator::receipt
