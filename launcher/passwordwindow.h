#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/window.h"

namespace launcher {

// Asks for the access code of the free logo mode. Only its button gives the code; Escape gives up, as does the close
// box that a desktop may draw.
class PasswordWindow : public platform::Window {
  Q_OBJECT

 public:
  explicit PasswordWindow(QWidget* parent);
  QString typedCode() const { return code->text(); }
  bool isGivenUp() const { return isGivenUp_; }

  QLineEdit* code;
  QPushButton* confirm;

 protected:
  void exitCommand() override;

 private:
  bool isGivenUp_ = false;
};

}  // namespace launcher
