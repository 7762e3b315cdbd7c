#include "configurator/core/distinctcodes.h"

#include "platform/numbers.h"

namespace configurator {

void DistinctCodes::add(const QString& code) {
  constexpr int maxFirstCodes = 5;
  if (!codes_.contains(code) && firstCodes_.size() < maxFirstCodes)
    firstCodes_ += code;
  codes_ += code;
}

QString DistinctCodes::summary(const char* unit) const {
  return platform::withLeadingBlank(codes_.size()) + unit + " (" + firstCodes_.join(", ") +
         (codes_.size() > firstCodes_.size() ? ", ...)" : ")");
}

}  // namespace configurator
