#include "keyboard_setup/windows/statusbar.h"

#include <QApplication>
#include <utility>

#include "platform/program.h"

namespace keyboard_setup {
namespace {

constexpr auto abortQuestion = Message{270};
constexpr auto idleText = Message{590};

constexpr int tickInterval = 300;

}  // namespace

StatusBar::StatusBar(const Messages& messages)
    : operationLabel(new QLabel(messages[idleText])),
      connectionLabel(new QLabel(" POS")),
      portLabel(new QLabel),
      progressBar(new QProgressBar),
      messages_(messages) {
  operationLabel->setMinimumWidth(platform::twipsToPixels(2670));
  operationLabel->setIndent(6);
  progressBar->setFixedSize(platform::twipsToPixels(3405), platform::twipsToPixels(210));
  progressBar->setTextVisible(false);
  connectionLabel->setMinimumWidth(platform::twipsToPixels(645));
  portLabel->setMinimumWidth(platform::twipsToPixels(2100));
  portLabel->setEnabled(false);
  // These widgets are permanent, so that no temporary message, such as the status tip of a menu item, hides them.
  addPermanentWidget(operationLabel);
  addPermanentWidget(progressBar);
  addPermanentWidget(new QWidget, 1);
  addPermanentWidget(connectionLabel);
  addPermanentWidget(portLabel);
  progressBar->hide();
  progressTimer_.callOnTimeout(this, &StatusBar::updateAbortPrompt);
}

void StatusBar::setRunningOperation(const QString& name) {
  isBusy_ = !name.isEmpty();
  operationLabel->setText(isBusy_ || isAborted_ ? name : messages_[idleText]);
  Q_EMIT busyChanged();
}

void StatusBar::startProgress(int maximum) {
  isAborted_ = isPromptRequested_ = false;
  progressBar->setMaximum(maximum);
  progressBar->setValue(0);
  progressBar->setEnabled(true);
  progressBar->show();
  progressTimer_.start(platform::scaledTime(tickInterval));
}

void StatusBar::setProgress(int step) {
  if (progressTimer_.isActive())
    progressBar->setValue(std::min(step, progressBar->maximum()));
}

void StatusBar::endProgress() {
  progressTimer_.stop();
  progressBar->hide();
  closeAbortPrompt();
}

void StatusBar::requestAbortPrompt() {
  isPromptRequested_ = progressTimer_.isActive();
}

void StatusBar::updateAbortPrompt() {
  if (progressBar->value() == progressBar->maximum())
    return closeAbortPrompt();
  if (visiblePrompt() || !std::exchange(isPromptRequested_, false))
    return;
  QWidget* const activeWindow = QApplication::activeWindow();
  prompt_ = new AbortPrompt(messages_, activeWindow ? activeWindow : window());
  prompt_->questionLabel->setText(messages_[abortQuestion]);
  prompt_->setWindowTitle(operationLabel->text().trimmed());
  connect(prompt_, &AbortPrompt::aborted, this, &StatusBar::abortOperation);
  connect(prompt_, &AbortPrompt::escapePressed, this, &StatusBar::requestAbortPrompt);
  prompt_->show();
}

void StatusBar::abortOperation() {
  isAborted_ = progressBar->value() != progressBar->maximum();
  progressTimer_.stop();
  progressBar->setEnabled(false);
  operationLabel->clear();
}

void StatusBar::closeAbortPrompt() {
  isPromptRequested_ = false;
  if (prompt_)
    prompt_->closeWithoutAsking();
}

}  // namespace keyboard_setup
