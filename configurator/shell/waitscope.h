#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

class WaitScope {
 public:
  explicit WaitScope(MainWindow& window) : busy_(window), label_(window.waitLabel) {
    label_->show();
    window.repaintNow();
  }
  ~WaitScope() { label_->hide(); }
  WaitScope(const WaitScope&) = delete;
  WaitScope& operator=(const WaitScope&) = delete;

 private:
  platform::BusyScope busy_;
  QLabel* label_;
};

}  // namespace configurator
