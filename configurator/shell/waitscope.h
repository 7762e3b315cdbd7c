#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// Pointer and notice that ask for patience, put right however the step ends.
class WaitScope {
 public:
  explicit WaitScope(MainWindow& window) : busy_(window), notice_(window.waitNotice) {
    notice_->show();
    window.repaintNow();
  }
  ~WaitScope() { notice_->hide(); }
  WaitScope(const WaitScope&) = delete;
  WaitScope& operator=(const WaitScope&) = delete;

 private:
  platform::BusyScope busy_;
  QLabel* notice_;
};

}  // namespace configurator
