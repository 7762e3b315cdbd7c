#include "launcher/passwordwindow.h"

#include <QVBoxLayout>

namespace launcher {

PasswordWindow::PasswordWindow(QWidget* parent)
    : Window(Border::NoControls, parent),
      codeEdit(new QLineEdit),
      confirmButton(new QPushButton(QStringLiteral("Conferma"))) {
  setWindowTitle(QStringLiteral("Introdurre la password"));
  codeEdit->setEchoMode(QLineEdit::Password);
  codeEdit->setAlignment(Qt::AlignCenter);
  codeEdit->setMinimumWidth(260);
  confirmButton->setDefault(true);
  connect(confirmButton, &QPushButton::clicked, this, &PasswordWindow::closeWithoutAsking);

  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 16, 16, 16);
  layout->setSpacing(10);
  layout->addWidget(codeEdit);
  layout->addWidget(confirmButton);
  setCentralWidget(content);
  centreOnScreen();
  requestCloseOnEscape();
  codeEdit->setFocus();
}

void PasswordWindow::handleCloseRequest() {
  isCancelled_ = true;
  closeWithoutAsking();
}

}  // namespace launcher
