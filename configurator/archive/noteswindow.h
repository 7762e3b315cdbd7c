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
  NotesWindow(Session& session, const QString& folder, QWidget* parent);

  QAction* exitAction;
  QLabel* purposeLabel;
  QLabel* purposeEndLabel;
  QPlainTextEdit* notesEdit;
  QPushButton* saveButton;

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;

 private:
  void saveNotes();

  Session& session_;
  const QString folder_;
};

}  // namespace configurator
