#pragma once

#include <QToolBar>
#include <map>

#include "keyboard_setup/windows/menus.h"

namespace keyboard_setup {

// Each button stands for a menu item and is enabled when the item is. Tests find a button by its object name, such as
// "FILENEW".
class Toolbar : public QToolBar {
  Q_OBJECT

 public:
  Toolbar(const Menus& menus, const Messages& messages);

  void refresh();
  void setScanButtonRescans(bool rescans) { scanButtonRescans_ = rescans; }

 private:
  void addDumpMenu(QAction* button);
  QAction* menuItemOf(QAction* button) const;

  const Menus& menus_;
  const Messages& messages_;
  std::map<QAction*, QAction*> menuItems_;  // the menu item of each button
  bool scanButtonRescans_ = false;
};

}  // namespace keyboard_setup
