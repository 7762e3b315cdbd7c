#pragma once

#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QStatusBar>
#include <QTimer>

#include "keyboard_setup/line/progress.h"
#include "keyboard_setup/windows/abortprompt.h"

namespace keyboard_setup {

// The frame's status bar: the running operation with its progress and its abort prompt, and the chosen line.
class StatusStrip : public QStatusBar, public Progress {
  Q_OBJECT

 public:
  explicit StatusStrip(const Messages& messages);

  QLabel* const operationPanel;
  QLabel* const connectionPanel;
  QLabel* const linePanel;  // enabled while the line is on
  QProgressBar* const StatusProgressBar;
  frmAbort* prompt() const { return prompt_ && prompt_->isVisible() ? prompt_.data() : nullptr; }

  void SetBusy(const QString& operation) override;
  void StartProgress(int maximum) override;
  void SetProgress(int step) override;
  void EndProgress() override;
  bool IsAborted() const override { return aborted_; }

  bool IsBusy() const { return busy_; }  // after an abort too, until the operation has noticed it
  void RequestAbortPrompt();             // dropped while no progress is shown

 Q_SIGNALS:
  void busyChanged();

 private:
  void tick();
  void ClearBusy();
  void closePrompt();

  const Messages& messages_;
  QTimer Timer1;  // runs as long as the progress does
  QPointer<frmAbort> prompt_;
  bool busy_ = false;
  bool aborted_ = false;
  bool promptRequested_ = false;
};

}  // namespace keyboard_setup
