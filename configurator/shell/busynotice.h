#pragma once

#include <QLabel>
#include <QProgressBar>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

// Tells the user, for as long as it exists, that a long step is running over the window that started it.
class BusyNotice : public platform::Window {
  Q_OBJECT

 public:
  // The sign of life moves only while the step lets events run.
  enum class SignOfLife { Still, Moving, Share };  // Share: a bar that setShare() fills

  BusyNotice(const Session& session, QWidget& owner, Text text = Text{389}, SignOfLife life = SignOfLife::Still);

  void setShare(int done, int all);

  QLabel* message;
  QProgressBar* progress = nullptr;  // the bar of SignOfLife::Share
};

}  // namespace configurator
