#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/window.h"

namespace launcher {

// Asks for the password of the free logo mode, in which the user can load logos into any register. The button or Enter
// confirms the password. Escape cancels, as does the close button that some desktops draw.
class PasswordWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit PasswordWindow(QWidget* parent);
  QString typedPassword() const { return passwordEdit->text(); }
  bool isCancelled() const { return isCancelled_; }

  QLineEdit* passwordEdit;
  QPushButton* confirmButton;

 protected:
  void handleCloseRequest() override;

 private:
  bool isCancelled_ = false;
};

}  // namespace launcher
