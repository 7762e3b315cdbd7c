#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>

#include "platform/window.h"

namespace companion {

// Stands above the tool's window during a transfer. The user cannot close it: it stays until the code that shows it
// deletes it.
class ProgressWindow : public platform::Window {
  Q_OBJECT

 public:
  enum class Direction { Upload, Download };

  ProgressWindow(QWidget& frame, Direction direction, const QString& title, const QString& activity);

  QWidget* animation;  // sheets that fly between a folder and the register, as long as the window is shown
  QLabel* captionLabel;
  QLineEdit* addressEdit;  // the memory address that the transfer has reached; hidden at first
  QProgressBar* progressBar;

 protected:
  void handleCloseRequest() override {}
};

}  // namespace companion
