#include "keyboard_setup/line/waiting.h"

#include <QCoreApplication>

namespace keyboard_setup {

Countdown::Countdown() {
  timer_.setTimerType(Qt::PreciseTimer);
  timer_.callOnTimeout([this] {
    if (--remaining_ <= 0)
      timer_.stop();
  });
}

void Countdown::start(int ticks, int tickMilliseconds) {
  remaining_ = ticks;
  timer_.start(tickMilliseconds);
}

bool Countdown::waitUntil(const std::function<bool()>& condition) const {
  while (!condition()) {
    if (!isRunning())
      return false;
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }
  return true;
}

void Countdown::waitOut() const {
  waitUntil([] { return false; });
}

}  // namespace keyboard_setup
