#pragma once

#include <QtGlobal>
#include <atomic>
#include <thread>

namespace devices {

// Notices that the PC has slept. A thread of its own notes the time again and again. It stands still while the PC
// sleeps, but goes on while the program waits for a slow disk.
class SleepWatch {
 public:
  SleepWatch();
  bool hasSlept() const;  // since this object was made

 private:
  void watch(const std::stop_token& stop);

  std::atomic<qint64> lastTick_;
  std::jthread thread_;
};

}  // namespace devices
