#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/window.h"

namespace launcher {

// Asks for the access code of the free logo mode, in which the user can load logos into any register. The button or
// Enter confirms the code. Escape cancels, as does the close button that some desktops draw.
class PasswordWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit PasswordWindow(QWidget* parent);
  QString typedCode() const { return codeEdit->text(); }
  bool isCancelled() const { return isCancelled_; }

  QLineEdit* codeEdit;
  QPushButton* confirmButton;

 protected:
  void handleCloseRequest() override;

 private:
  bool isCancelled_ = false;
};

}  // namespace launcher
