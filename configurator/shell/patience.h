#pragma once

#include "configurator/shell/mainwindow.h"

namespace configurator {

// Pointer and notice that ask for patience, put right however the step ends.
class Patience {
 public:
  explicit Patience(MainWindow& window) : busy_(window), notice_(window.waitNotice) {
    notice_->show();
    window.repaintNow();
  }
  ~Patience() { notice_->hide(); }
  Patience(const Patience&) = delete;
  Patience& operator=(const Patience&) = delete;

 private:
  platform::BusyScope busy_;
  QLabel* notice_;
};

}  // namespace configurator
