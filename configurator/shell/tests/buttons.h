#pragma once

#include <stdexcept>

#include "configurator/shell/mainwindow.h"

namespace configurator::testing {

inline QPushButton* button(const MainWindow& window, const MainCommand& command) {
  const auto index = std::size_t(command.index);
  return command.worksOnFiles() ? window.fileButtons.at(index) : window.registerButtons.at(index);
}

// Returns the button for this action on the page that the main window shows. Some actions have two buttons: one on a
// page for files, and one on the register's page.
inline QPushButton* button(const MainWindow& window, const MainCommand::Action& action) {
  const bool onRegister = !window.registerPage->isHidden();
  for (const MainCommand& command : mainCommands())
    if (command.action == action && command.worksOnFiles() != onRegister)
      return button(window, command);
  throw std::runtime_error("there is no such button");
}

}  // namespace configurator::testing
