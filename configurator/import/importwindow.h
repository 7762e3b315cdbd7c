#pragma once

#include <QLineEdit>
#include <initializer_list>

#include "configurator/core/session.h"
#include "platform/window.h"

class QBoxLayout;

namespace configurator {

// The common part of the windows that import, export or copy data. Asks the user before a window closes with unsaved
// entries.
class ImportWindow : public platform::Window {
  Q_OBJECT

 protected:
  ImportWindow(Session& session, QWidget* parent, const QString& title, const char* icon);

  void addHelp(const QString& page);
  QAction* addExit();  // in the user's language
  QAction* addExit(const QString& caption);
  void setContent(QLayout* layout);

  // Returns everything that the user can change in a window that has data to save. He is asked before the window closes
  // if these values differ from those at the last call of markEntriesUnmodified().
  virtual QStringList enteredValues() const { return {}; }
  void markEntriesUnmodified() { unmodifiedValues_ = enteredValues(); }
  void handleCloseRequest() override;

  static QBoxLayout* verticalLayout(std::initializer_list<QWidget*> controls);
  static QLineEdit* readOnlyEdit();

  Session& session_;
  const Texts& texts_;

 private:
  QStringList unmodifiedValues_;
};

}  // namespace configurator
