#include "devices/timeoutlimit.h"

#include <algorithm>

namespace devices {
namespace {

int maxTimeout = 0;

}  // namespace

int limitedTimeout(int milliseconds) {
  return maxTimeout > 0 ? std::min(milliseconds, maxTimeout) : milliseconds;
}

void setMaxTimeout(int milliseconds) {
  maxTimeout = milliseconds;
}

}  // namespace devices
