#pragma once

#include <QListWidget>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

class HelpWindow : public platform::Window {
  Q_OBJECT

 public:
  HelpWindow(Session& session, const QString& page, QWidget* parent = nullptr);

  QListWidget* lines;

 protected:
  void prepareToShow() override;

 private:
  void readPage(const QString& path);

  Session& session_;
  const QString page_;  // the name of the page's file; empty: there is no help
};

// Adds the command "?" to the window's menu bar. The command shows the help page.
QAction* addHelp(Session& session, platform::Window& window, const QString& page);

}  // namespace configurator
