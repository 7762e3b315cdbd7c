#pragma once

#include <QListWidget>

#include "configurator/core/session.h"
#include "configurator/shell/callers.h"
#include "platform/window.h"

namespace configurator {

// The help text of the window that opener names.
class HelpWindow : public platform::Window {
  Q_OBJECT

 public:
  HelpWindow(Session& session, caller::Code opener, QWidget* parent = nullptr);

  QListWidget* lines;

 protected:
  void load() override;

 private:
  void readPage(const QString& path);

  Session& session_;
  const caller::Code opener_;
};

// The menu bar's "?".
QAction* addHelp(Session& session, platform::Window& window, caller::Code opener);

}  // namespace configurator
