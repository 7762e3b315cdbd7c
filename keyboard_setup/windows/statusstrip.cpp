#include "keyboard_setup/windows/statusstrip.h"

#include <QApplication>
#include <utility>

#include "platform/program.h"

namespace keyboard_setup {
namespace {

constexpr auto abortQuestion = Message{270};
constexpr auto idle = Message{590};

constexpr int tickInterval = 300;

}  // namespace

StatusStrip::StatusStrip(const Messages& messages)
    : operation(new QLabel(messages[idle])),
      connection(new QLabel(" POS")),
      line(new QLabel),
      progress(new QProgressBar),
      messages_(messages) {
  operation->setMinimumWidth(platform::pixels(2670));
  operation->setIndent(6);
  progress->setFixedSize(platform::pixels(3405), platform::pixels(210));
  progress->setTextVisible(false);
  connection->setMinimumWidth(platform::pixels(645));
  line->setMinimumWidth(platform::pixels(2100));
  line->setEnabled(false);
  // These widgets are permanent, so that no temporary message, such as the status tip of a menu item, hides them.
  addPermanentWidget(operation);
  addPermanentWidget(progress);
  addPermanentWidget(new QWidget, 1);
  addPermanentWidget(connection);
  addPermanentWidget(line);
  progress->hide();
  progressTimer_.callOnTimeout(this, &StatusStrip::updateAbortPrompt);
}

void StatusStrip::setRunningOperation(const QString& nameOrEmpty) {
  busy_ = !nameOrEmpty.isEmpty();
  operation->setText(busy_ || aborted_ ? nameOrEmpty : messages_[idle]);
  Q_EMIT busyChanged();
}

void StatusStrip::startProgress(int maximum) {
  aborted_ = promptRequested_ = false;
  progress->setMaximum(maximum);
  progress->setValue(0);
  progress->setEnabled(true);
  progress->show();
  progressTimer_.start(platform::scaledTime(tickInterval));
}

void StatusStrip::setProgress(int step) {
  if (progressTimer_.isActive())
    progress->setValue(std::min(step, progress->maximum()));
}

void StatusStrip::endProgress() {
  progressTimer_.stop();
  progress->hide();
  closeAbortPrompt();
}

void StatusStrip::requestAbortPrompt() {
  promptRequested_ = progressTimer_.isActive();
}

void StatusStrip::updateAbortPrompt() {
  if (progress->value() == progress->maximum())
    return closeAbortPrompt();
  if (visiblePrompt() || !std::exchange(promptRequested_, false))
    return;
  QWidget* const opener = QApplication::activeWindow();
  prompt_ = new AbortPrompt(messages_, opener ? opener : window());
  prompt_->question->setText(messages_[abortQuestion]);
  prompt_->setWindowTitle(operation->text().trimmed());
  connect(prompt_, &AbortPrompt::aborted, this, &StatusStrip::abortOperation);
  connect(prompt_, &AbortPrompt::escapePressed, this, &StatusStrip::requestAbortPrompt);
  prompt_->show();
}

void StatusStrip::abortOperation() {
  aborted_ = progress->value() != progress->maximum();
  progressTimer_.stop();
  progress->setEnabled(false);
  operation->clear();
}

void StatusStrip::closeAbortPrompt() {
  promptRequested_ = false;
  if (prompt_)
    prompt_->closeWithoutAsking();
}

}  // namespace keyboard_setup
