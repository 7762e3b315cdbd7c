#include "keyboard_setup/windows/abortprompt.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>

#include "platform/controls.h"

namespace keyboard_setup {
namespace {

constexpr auto title = Message{560};
constexpr auto abortCaption = Message{561};
constexpr auto proceedCaption = Message{562};

}  // namespace

AbortPrompt::AbortPrompt(const Messages& messages, QWidget* parent)
    : Window(Border::Dialog, parent),
      question(new QLabel),
      abort(new QPushButton(messages[abortCaption])),
      proceed(new QPushButton(messages[proceedCaption])) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowTitle(messages[title]);
  auto* picture = new QLabel;
  picture->setPixmap(platform::icon("question").pixmap(QSize(36, 36), devicePixelRatio()));
  question->setMinimumWidth(280);
  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  for (QPushButton* button : {abort, proceed}) {
    button->setMinimumWidth(96);
    button->setAutoDefault(true);
    buttons->addWidget(button);
    connect(button, &QPushButton::clicked, this, &Window::closeWithoutAsking);
  }
  connect(abort, &QPushButton::clicked, this, &AbortPrompt::aborted);

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->setContentsMargins(20, 20, 12, 12);
  layout->setSpacing(16);
  layout->addWidget(picture, 0, 0);
  layout->addWidget(question, 0, 1);
  layout->addLayout(buttons, 1, 0, 1, 2);
  proceed->setFocus();
}

void AbortPrompt::changeEvent(QEvent* event) {
  Window::changeEvent(event);
  const QWidget* active = QApplication::activeWindow();  // null while the user is in another program
  if (event->type() == QEvent::ActivationChange && isVisible() && active && active != this)
    closeWithoutAsking();
}

bool AbortPrompt::handleKeyBeforeControls(QKeyEvent* event) {
  if (event->key() != Qt::Key_Escape)
    return false;
  Q_EMIT escapePressed();
  return true;
}

}  // namespace keyboard_setup
