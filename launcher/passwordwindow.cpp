#include "launcher/passwordwindow.h"

#include <QVBoxLayout>

namespace launcher {

PasswordWindow::PasswordWindow(QWidget* parent)
    : Window(Border::NoControls, parent), codeBox(new QLineEdit), confirm(new QPushButton(QStringLiteral("Conferma"))) {
  setWindowTitle(QStringLiteral("Introdurre la password"));
  codeBox->setEchoMode(QLineEdit::Password);
  codeBox->setAlignment(Qt::AlignCenter);
  codeBox->setMinimumWidth(260);
  connect(codeBox, &QLineEdit::returnPressed, this, &PasswordWindow::closeWithoutAsking);
  confirm->setDefault(true);
  connect(confirm, &QPushButton::clicked, this, &PasswordWindow::closeWithoutAsking);

  auto* content = new QWidget;
  auto* layout = new QVBoxLayout(content);
  layout->setContentsMargins(16, 16, 16, 16);
  layout->setSpacing(10);
  layout->addWidget(codeBox);
  layout->addWidget(confirm);
  setCentralWidget(content);
  centreOnScreen();
  requestCloseOnEscape();
  codeBox->setFocus();
}

void PasswordWindow::handleCloseRequest() {
  isCancelled_ = true;
  closeWithoutAsking();
}

}  // namespace launcher
