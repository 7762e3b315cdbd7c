#include "keyboard_setup/windows/statusstrip.h"

#include <QApplication>
#include <utility>

#include "platform/program.h"

namespace keyboard_setup {
namespace {

constexpr auto abortQuestion = Message{270};
constexpr auto IdleText = Message{590};

constexpr int tickInterval = 300;

}  // namespace

StatusStrip::StatusStrip(const Messages& messages)
    : operationPanel(new QLabel(messages[IdleText])),
      connectionPanel(new QLabel(" POS")),
      linePanel(new QLabel),
      StatusProgressBar(new QProgressBar),
      messages_(messages) {
  operationPanel->setMinimumWidth(platform::pixels(2670));
  operationPanel->setIndent(6);
  StatusProgressBar->setFixedSize(platform::pixels(3405), platform::pixels(210));
  StatusProgressBar->setTextVisible(false);
  connectionPanel->setMinimumWidth(platform::pixels(645));
  linePanel->setMinimumWidth(platform::pixels(2100));
  linePanel->setEnabled(false);
  // Permanent, or the empty status tip of each menu item would cover them.
  addPermanentWidget(operationPanel);
  addPermanentWidget(StatusProgressBar);
  addPermanentWidget(new QWidget, 1);
  addPermanentWidget(connectionPanel);
  addPermanentWidget(linePanel);
  StatusProgressBar->hide();
  Timer1.callOnTimeout(this, &StatusStrip::tick);
}

void StatusStrip::SetBusy(const QString& operation) {
  busy_ = !operation.isEmpty();
  operationPanel->setText(busy_ || aborted_ ? operation : messages_[IdleText]);
  Q_EMIT busyChanged();
}

void StatusStrip::StartProgress(int maximum) {
  aborted_ = promptRequested_ = false;
  StatusProgressBar->setMaximum(maximum);
  StatusProgressBar->setValue(0);
  StatusProgressBar->setEnabled(true);
  StatusProgressBar->show();
  Timer1.start(platform::scaledTime(tickInterval));
}

void StatusStrip::SetProgress(int step) {
  if (Timer1.isActive())
    StatusProgressBar->setValue(std::min(step, StatusProgressBar->maximum()));
}

void StatusStrip::EndProgress() {
  Timer1.stop();
  StatusProgressBar->hide();
  closePrompt();
}

void StatusStrip::RequestAbortPrompt() {
  promptRequested_ = Timer1.isActive();
}

void StatusStrip::tick() {
  if (StatusProgressBar->value() == StatusProgressBar->maximum())
    return closePrompt();
  if (prompt() || !std::exchange(promptRequested_, false))
    return;
  QWidget* const opener = QApplication::activeWindow();
  prompt_ = new frmAbort(messages_, opener ? opener : window());
  prompt_->InfoLabel->setText(messages_[abortQuestion]);
  prompt_->setWindowTitle(operationPanel->text().trimmed());
  connect(prompt_, &frmAbort::aborted, this, &StatusStrip::ClearBusy);
  connect(prompt_, &frmAbort::escapePressed, this, &StatusStrip::RequestAbortPrompt);
  prompt_->show();
}

void StatusStrip::ClearBusy() {
  aborted_ = StatusProgressBar->value() != StatusProgressBar->maximum();
  Timer1.stop();
  StatusProgressBar->setEnabled(false);
  operationPanel->clear();
}

void StatusStrip::closePrompt() {
  promptRequested_ = false;
  if (prompt_)
    prompt_->leave();
}

}  // namespace keyboard_setup
