#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/window.h"

namespace launcher {

// Asks for the access code of the free logo mode. Only its button gives the code; a desktop may draw a close box, which
// gives up.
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
