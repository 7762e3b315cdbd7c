#pragma once

#include <QLineEdit>
#include <initializer_list>

#include "configurator/core/session.h"
#include "configurator/shell/callers.h"
#include "platform/window.h"

class QBoxLayout;

namespace configurator {

// What the windows of this folder have in common.
class ToolWindow : public platform::Window {
  Q_OBJECT

 protected:
  ToolWindow(Session& session, QWidget* owner, const QString& title, const char* icon);

  QAction* addHelp(caller::Code topic);
  QAction* addExit();  // in the user's language
  QAction* addExit(const QString& caption);
  void setContent(QLayout* layout);

  static QBoxLayout* column(std::initializer_list<QWidget*> controls);
  static QLineEdit* display();  // a box that only shows

  Session& session_;
  const TestiLingua& texts_;
};

}  // namespace configurator
