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
      questionLabel(new QLabel),
      abortButton(new QPushButton(messages[abortCaption])),
      proceedButton(new QPushButton(messages[proceedCaption])) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowTitle(messages[title]);
  auto* iconLabel = new QLabel;
  iconLabel->setPixmap(platform::icon("question").pixmap(QSize(36, 36), devicePixelRatio()));
  questionLabel->setMinimumWidth(280);
  auto* buttonRow = new QHBoxLayout;
  buttonRow->addStretch();
  for (QPushButton* button : {abortButton, proceedButton}) {
    button->setMinimumWidth(96);
    button->setAutoDefault(true);
    buttonRow->addWidget(button);
    connect(button, &QPushButton::clicked, this, &Window::closeWithoutAsking);
  }
  connect(abortButton, &QPushButton::clicked, this, &AbortPrompt::aborted);

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->setContentsMargins(20, 20, 12, 12);
  layout->setSpacing(16);
  layout->addWidget(iconLabel, 0, 0);
  layout->addWidget(questionLabel, 0, 1);
  layout->addLayout(buttonRow, 1, 0, 1, 2);
  proceedButton->setFocus();
}

void AbortPrompt::changeEvent(QEvent* event) {
  Window::changeEvent(event);
  const QWidget* activeWindow = QApplication::activeWindow();  // null while the user is in another program
  if (event->type() == QEvent::ActivationChange && isVisible() && activeWindow && activeWindow != this)
    closeWithoutAsking();
}

bool AbortPrompt::filterKeyPress(QKeyEvent* event) {
  if (event->key() != Qt::Key_Escape)
    return false;
  Q_EMIT escapePressed();
  return true;
}

}  // namespace keyboard_setup
