#pragma once

#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QStatusBar>
#include <QTimer>

#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/windows/abortprompt.h"

namespace keyboard_setup {

// The main window's status bar. Shows the running operation with its progress and its abort prompt, and the chosen
// serial port with its settings.
class StatusBar : public QStatusBar, public Progress {
  Q_OBJECT

 public:
  explicit StatusBar(const Messages& messages);

  QLabel* const operationLabel;
  QLabel* const connectionLabel;
  QLabel* const portLabel;  // enabled while the line is in use
  QProgressBar* const progressBar;
  AbortPrompt* visiblePrompt() const { return prompt_ && prompt_->isVisible() ? prompt_.data() : nullptr; }

  void setRunningOperation(const QString& name) override;
  void startProgress(int maximum) override;
  void setProgress(int step) override;
  void endProgress() override;
  bool isAborted() const override { return isAborted_; }

  bool isBusy() const { return isBusy_; }  // stays true after an abort until the operation has ended
  void requestAbortPrompt();               // ignored while no progress is shown
  void closeAbortPrompt();                 // drops a request for the prompt, too

 Q_SIGNALS:
  void busyChanged();

 private:
  void updateAbortPrompt();
  void abortOperation();  // does not count as an abort if the progress is already complete

  const Messages& messages_;
  QTimer progressTimer_;  // runs until the operation ends or is aborted
  QPointer<AbortPrompt> prompt_;
  bool isBusy_ = false;
  bool isAborted_ = false;
  bool isPromptRequested_ = false;
};

}  // namespace keyboard_setup
