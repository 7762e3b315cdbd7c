#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>

#include "platform/window.h"

namespace companion {

// Stands above its frame while data travel, and has no way out: who shows it ends it, by leave() or by its scope.
class ProgressWindow : public platform::Window {
  Q_OBJECT

 public:
  enum class Direction { Upload, Download };

  ProgressWindow(QWidget& frame, Direction direction, const QString& title, const QString& activity);

  QWidget* animation;  // sheets that fly between a folder and the register, as long as the window is shown
  QLabel* caption;
  QLineEdit* address;  // where in the register the transfer is; hidden until somebody shows it
  QProgressBar* bar;

 protected:
  void exitCommand() override {}
};

}  // namespace companion
