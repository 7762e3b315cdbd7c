#pragma once

#include <QTimer>
#include <functional>

namespace keyboard_setup {

// A time-out that is counted in ticks, so that a moment in which the program did not run is not held against a device.
class Countdown {
 public:
  Countdown();

  void start(int ticks, int tickMilliseconds);
  bool isRunning() const { return timer_.isActive(); }

  // Both rest in the event loop and let the user's input through: Escape and the abort prompt work meanwhile.
  bool waitUntil(const std::function<bool()>& condition) const;  // false when the time ran out first
  void waitOut() const;

 private:
  QTimer timer_;
  int remaining_ = 0;
};

}  // namespace keyboard_setup
