#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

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
