#pragma once

#include <QListWidget>

#include "configurator/core/session.h"
#include "platform/window.h"

namespace configurator {

class HelpWindow : public platform::Window {
  Q_OBJECT

 public:
  HelpWindow(Session& session, const QString& fileName, QWidget* parent = nullptr);

  QListWidget* lineList;

 protected:
  void prepareToShow() override;

 private:
  void readPage(const QString& path);

  Session& session_;
  const QString fileName_;  // the name of the page's file; empty: there is no help
};

// Adds the command "?" to the window's menu bar. The command shows the help page.
QAction* addHelp(Session& session, platform::Window& window, const QString& fileName);

}  // namespace configurator
