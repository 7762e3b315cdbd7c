#include "launcher/passwordwindow.h"

#include <QVBoxLayout>

namespace launcher {

Pwd::Pwd(QWidget* parent)
    : Window(Border::NoControls, parent), Text1(new QLineEdit), Command1(new QPushButton(QStringLiteral("Conferma"))) {
  setWindowTitle(QStringLiteral("Introdurre la password"));
  Text1->setEchoMode(QLineEdit::Password);
  Text1->setAlignment(Qt::AlignCenter);
  Text1->setMinimumWidth(260);
  connect(Text1, &QLineEdit::returnPressed, this, &Pwd::leave);
  Command1->setDefault(true);
  connect(Command1, &QPushButton::clicked, this, &Pwd::leave);

  auto* content = new QWidget;
  auto* rows = new QVBoxLayout(content);
  rows->setContentsMargins(16, 16, 16, 16);
  rows->setSpacing(10);
  rows->addWidget(Text1);
  rows->addWidget(Command1);
  setCentralWidget(content);
  centreOnScreen();
  exitOnEscape();
  Text1->setFocus();
}

void Pwd::exitCommand() {
  isGivenUp_ = true;
  leave();
}

}  // namespace launcher
