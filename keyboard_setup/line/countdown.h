#pragma once

#include <QTimer>
#include <functional>

namespace keyboard_setup {

// A time-out that is counted in timer ticks. While the program is blocked, at most one tick is counted. So a device
// still gets its full time to answer.
class Countdown {
 public:
  Countdown();

  void start(int tickCount, int tickMilliseconds);
  bool isRunning() const { return timer_.isActive(); }

  // waitUntil() and waitForEnd() run the event loop, so Escape and the abort prompt keep working.
  bool waitUntil(const std::function<bool()>& condition) const;  // false when the time ran out first
  void waitForEnd() const;

 private:
  QTimer timer_;
  int remainingTickCount_ = 0;
};

}  // namespace keyboard_setup
