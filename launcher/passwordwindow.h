#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/window.h"

namespace launcher {

// Asks for the access code of the free logo mode. Only its button gives the code; Escape gives up, as does the close
// box that a desktop may draw.
class Pwd : public platform::Window {
  Q_OBJECT

 public:
  explicit Pwd(QWidget* parent);
  QString CodiceDigitato() const { return Text1->text(); }
  bool isGivenUp() const { return isGivenUp_; }

  QLineEdit* Text1;
  QPushButton* Command1;

 protected:
  void exitCommand() override;

 private:
  bool isGivenUp_ = false;
};

}  // namespace launcher
