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

  // In a window that has data to save, returns everything that the user can change. If these values are no longer the
  // same as at the last call of markEntriesUnmodified(), the user is asked before the window closes.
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
