#include "launcher/passwordwindow.h"

#include <QVBoxLayout>

namespace launcher {

PasswordWindow::PasswordWindow(QWidget* parent)
    : Window(Border::NoControls, parent),
      passwordEdit(new QLineEdit),
      confirmButton(new QPushButton(QStringLiteral("Conferma"))) {
  setWindowTitle(QStringLiteral("Introdurre la password"));
  passwordEdit->setEchoMode(QLineEdit::Password);
  passwordEdit->setAlignment(Qt::AlignCenter);
  passwordEdit->setMinimumWidth(260);
  confirmButton->setDefault(true);
  connect(confirmButton, &QPushButton::clicked, this, &PasswordWindow::closeWithoutAsking);

  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 16, 16, 16);
  layout->setSpacing(10);
  layout->addWidget(passwordEdit);
  layout->addWidget(confirmButton);
  setCentralWidget(content);
  centreOnScreen();
  requestCloseOnEscape();
  passwordEdit->setFocus();
}

void PasswordWindow::handleCloseRequest() {
  isCancelled_ = true;
  closeWithoutAsking();
}

}  // namespace launcher
