#include "keyboard_setup/windows/abortprompt.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>

#include "platform/controls.h"

namespace keyboard_setup {
namespace {

constexpr auto title = Message{560};
constexpr auto terminateCaption = Message{561};
constexpr auto continueCaption = Message{562};

}  // namespace

frmAbort::frmAbort(const Messages& messages, QWidget* parent)
    : Window(Border::Dialog, parent),
      InfoLabel(new QLabel),
      AbortCommand(new QPushButton(messages[terminateCaption])),
      ContinueCommand(new QPushButton(messages[continueCaption])) {
  setAttribute(Qt::WA_DeleteOnClose);
  setWindowTitle(messages[title]);
  auto* Image1 = new QLabel;
  Image1->setPixmap(platform::icon("question").pixmap(QSize(36, 36), devicePixelRatio()));
  InfoLabel->setMinimumWidth(280);
  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  for (QPushButton* button : {AbortCommand, ContinueCommand}) {
    button->setMinimumWidth(96);
    button->setAutoDefault(true);
    buttons->addWidget(button);
    connect(button, &QPushButton::clicked, this, &Window::leave);
  }
  connect(AbortCommand, &QPushButton::clicked, this, &frmAbort::aborted);

  setCentralWidget(new QWidget);
  auto* layout = new QGridLayout(centralWidget());
  layout->setContentsMargins(20, 20, 12, 12);
  layout->setSpacing(16);
  layout->addWidget(Image1, 0, 0);
  layout->addWidget(InfoLabel, 0, 1);
  layout->addLayout(buttons, 1, 0, 1, 2);
  ContinueCommand->setFocus();
}

void frmAbort::changeEvent(QEvent* event) {
  Window::changeEvent(event);
  const QWidget* active = QApplication::activeWindow();  // none while the user is in another program
  if (event->type() == QEvent::ActivationChange && isVisible() && active && active != this)
    leave();
}

bool frmAbort::keyPreview(QKeyEvent* event) {
  if (event->key() != Qt::Key_Escape)
    return false;
  Q_EMIT escapePressed();
  return true;
}

}  // namespace keyboard_setup
