#include "keyboard_setup/line/countdown.h"

#include <QAbstractEventDispatcher>
#include <QEventLoop>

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

// On Windows no event wakes the loop when bytes arrive, so the condition is checked each time before the loop goes to
// sleep.
bool Countdown::waitUntil(const std::function<bool()>& condition) const {
  QEventLoop loop;
  const auto look = [&] {
    if (loop.isRunning() && (condition() || !isRunning()))
      loop.quit();
  };
  QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, &loop, look);
  if (!condition() && isRunning())
    loop.exec();
  return condition();
}

void Countdown::waitOut() const {
  waitUntil([] { return false; });
}

}  // namespace keyboard_setup
