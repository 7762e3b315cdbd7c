#pragma once

#include <QLineEdit>
#include <initializer_list>

#include "configurator/core/session.h"
#include "platform/window.h"

class QBoxLayout;

namespace configurator {

// What the windows of this folder have in common.
class ImportWindow : public platform::Window {
  Q_OBJECT

 protected:
  ImportWindow(Session& session, QWidget* owner, const QString& title, const char* icon);

  void addHelp(const QString& page);
  QAction* addExit();  // in the user's language
  QAction* addExit(const QString& caption);
  void setContent(QLayout* layout);

  // All that the user can change, in a window that stores it when he says so. Whoever leaves with something else than
  // was shown or stored last is asked.
  virtual QStringList entries() const { return {}; }
  void keepEntries() { kept_ = entries(); }
  void exitCommand() override;

  static QBoxLayout* column(std::initializer_list<QWidget*> controls);
  static QLineEdit* display();  // a box that only shows

  Session& session_;
  const Texts& texts_;

 private:
  QStringList kept_;
};

}  // namespace configurator
