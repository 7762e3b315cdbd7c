#include "devices/sleepwatch.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

#ifdef Q_OS_WIN
#include <windows.h>
#else
#include <ctime>
#endif

namespace devices {
namespace {

// Milliseconds since the PC was started. Unlike the clocks of the standard library, this one counts the time asleep,
// and nobody can set it.
qint64 uptime() {
#ifdef Q_OS_WIN
  return static_cast<qint64>(GetTickCount64());
#else
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return qint64{time.tv_sec} * 1000 + time.tv_nsec / 1'000'000;
#endif
}

}  // namespace

SleepWatch::SleepWatch() : lastTick_(uptime()), thread_([this](const std::stop_token& stop) { watch(stop); }) {}

bool SleepWatch::hasSlept() const {
  constexpr int minSleep = 10'000;  // milliseconds; a busy PC does not hold the thread up for so long
  return uptime() - lastTick_ >= minSleep;
}

void SleepWatch::watch(const std::stop_token& stop) {
  std::mutex mutex;
  std::unique_lock lock(mutex);
  std::condition_variable_any stopped;
  while (!hasSlept() && !stop.stop_requested()) {
    lastTick_ = uptime();
    stopped.wait_for(lock, stop, std::chrono::seconds(1), [] { return false; });
  }
}

}  // namespace devices
