#pragma once

#include <QLabel>
#include <QProgressBar>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

// A notice that a long step is running. It stands over its parent window for as long as this object exists.
class BusyNotice : public platform::Window {
  Q_OBJECT

 public:
  // How the notice shows that the program still works: not at all, by a light that runs along a bar, or by a progress
  // bar that setProgress() fills.
  enum class Indicator { None, Animation, ProgressBar };

  BusyNotice(const Session& session, QWidget& parent, Text text = Text{389}, Indicator indicator = Indicator::None);

  void setProgress(int done, int total);

  QLabel* messageLabel;
  QProgressBar* progressBar = nullptr;  // null unless created with Indicator::ProgressBar
};

}  // namespace configurator
