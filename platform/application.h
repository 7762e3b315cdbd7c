#pragma once

#include <QApplication>

#include "platform/quickpresses.h"

namespace platform {

// One for each program: look, fonts and palette of the suite, and the last net under every event handler. An error that
// no handler trapped is shown and the program goes on.
class Application : public QApplication {
 public:
  Application(int& argc, char** argv);
  bool notify(QObject* receiver, QEvent* event) override;

 private:
  bool isMeant(QWidget& receiver, const QEvent& event);

  QuickPresses presses_;
};

}  // namespace platform
