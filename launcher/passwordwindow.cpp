#include "launcher/passwordwindow.h"

#include <QVBoxLayout>

namespace launcher {

PasswordWindow::PasswordWindow(QWidget* parent)
    : Window(Border::NoControls, parent), code(new QLineEdit), confirm(new QPushButton(QStringLiteral("Conferma"))) {
  setWindowTitle(QStringLiteral("Introdurre la password"));
  code->setEchoMode(QLineEdit::Password);
  code->setAlignment(Qt::AlignCenter);
  code->setMinimumWidth(260);
  connect(code, &QLineEdit::returnPressed, this, &PasswordWindow::closeWithoutAsking);
  confirm->setDefault(true);
  connect(confirm, &QPushButton::clicked, this, &PasswordWindow::closeWithoutAsking);

  auto* content = new QWidget;
  auto* rows = new QVBoxLayout(content);
  rows->setContentsMargins(16, 16, 16, 16);
  rows->setSpacing(10);
  rows->addWidget(code);
  rows->addWidget(confirm);
  setCentralWidget(content);
  centreOnScreen();
  requestCloseOnEscape();
  code->setFocus();
}

void PasswordWindow::handleCloseRequest() {
  isCancelled_ = true;
  closeWithoutAsking();
}

}  // namespace launcher
