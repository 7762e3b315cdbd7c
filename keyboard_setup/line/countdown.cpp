#include "keyboard_setup/line/countdown.h"

#include <QAbstractEventDispatcher>
#include <QEventLoop>

namespace keyboard_setup {

Countdown::Countdown() {
  timer_.setTimerType(Qt::PreciseTimer);
  timer_.callOnTimeout([this] {
    if (--remainingTickCount_ <= 0)
      timer_.stop();
  });
}

void Countdown::start(int tickCount, int tickMilliseconds) {
  remainingTickCount_ = tickCount;
  timer_.start(tickMilliseconds);
}

// Waits until the condition is true or the time is over. The condition is checked at least once in each tick of the
// timer, because on Windows arriving bytes may not wake the event loop.
bool Countdown::waitUntil(const std::function<bool()>& condition) const {
  QEventLoop loop;
  const auto quitWhenDone = [&] {
    if (loop.isRunning() && (condition() || !isRunning()))
      loop.quit();
  };
  QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, &loop, quitWhenDone);
  if (!condition() && isRunning())
    loop.exec();
  return condition();
}

void Countdown::waitForEnd() const {
  waitUntil([] { return false; });
}

}  // namespace keyboard_setup
