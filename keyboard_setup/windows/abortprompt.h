#pragma once

#include <QLabel>
#include <QPushButton>

#include "keyboard_setup/windows/messages.h"
#include "platform/window.h"

namespace keyboard_setup {

// Asks whether to abort the running operation, which continues while the question is shown. If the user turns to
// another window of the program, the prompt closes.
class AbortPrompt : public platform::Window {
  Q_OBJECT

 public:
  AbortPrompt(const Messages& messages, QWidget* parent);

  QLabel* const questionLabel;
  QPushButton* const abortButton;
  QPushButton* const proceedButton;

 Q_SIGNALS:
  void aborted();
  void escapePressed();

 protected:
  void changeEvent(QEvent* event) override;
  bool filterKeyPress(QKeyEvent* event) override;
};

}  // namespace keyboard_setup
