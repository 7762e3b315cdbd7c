#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>

#include "platform/window.h"

namespace companion {

// Stands above its frame while data travel, and has no way out: who shows it ends it, by leave() or by its scope.
class frmDownload : public platform::Window {
  Q_OBJECT

 public:
  enum class Direction { ToRegister, FromRegister };

  frmDownload(QWidget& frame, Direction direction, const QString& title, const QString& activity);

  QWidget* AnmAvi;  // sheets that fly between a folder and the register, as long as the window is shown
  QLabel* lblDownload;
  QLineEdit* Text1;  // where in the register the transfer is; hidden until somebody shows it
  QProgressBar* ProgressBar1;

 protected:
  void exitCommand() override {}
};

}  // namespace companion
