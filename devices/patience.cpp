#include "devices/patience.h"

#include <algorithm>

namespace devices {
namespace {

int longestWait = 0;

}  // namespace

int limitedWait(int milliseconds) {
  return longestWait > 0 ? std::min(milliseconds, longestWait) : milliseconds;
}

void setLongestWait(int milliseconds) {
  longestWait = milliseconds;
}

}  // namespace devices
