#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "platform/window.h"

namespace launcher {

// Asks for the access code of the free logo mode; only its button closes it.
class Pwd : public platform::Window {
  Q_OBJECT

 public:
  explicit Pwd(QWidget* parent);
  QString CodiceDigitato() const { return Text1->text(); }

  QLineEdit* Text1;
  QPushButton* Command1;
};

}  // namespace launcher
