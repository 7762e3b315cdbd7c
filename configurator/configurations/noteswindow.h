#pragma once

#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

// The dealer's own notes on a configuration.
class NotesWindow : public platform::Window {
  Q_OBJECT

 public:
  NotesWindow(Session& session, const QString& folder, QWidget* owner);

  QAction* U1;     // exit
  QLabel* Label1;  // two lines of explanation
  QLabel* Label2;
  QPlainTextEdit* Text1;
  QPushButton* Command1;  // saves

 protected:
  void load() override;
  void exitCommand() override;

 private:
  void Command1_Click();

  Session& session_;
  const QString folder_;
};

}  // namespace configurator
