#pragma once

#include <QButtonGroup>
#include <QPushButton>
#include <QTabBar>

#include "keyboard_setup/windows/services.h"
#include "platform/window.h"

class QGroupBox;

namespace keyboard_setup {

// Edits the settings of the serial ports, except those that are in use or cannot be opened. Each click changes the
// settings at once. If no port is left, the user gets a message instead of the dialog.
class PortDialog : public platform::Window {
  Q_OBJECT

 public:
  PortDialog(Services& services, int portNumber, QWidget* parent);

  QTabBar* const tabBar;
  // The id of each radio button is the setting that it stands for, such as 9600 or 'n'.
  QButtonGroup speedButtons, parityButtons, dataBitsButtons, stopBitsButtons;
  QPushButton* const exitButton;

 protected:
  void prepareToShow() override;

 private:
  using Options = std::vector<std::pair<QString, int>>;
  QGroupBox* makeGroup(const QString& caption, QButtonGroup& group, const Options& options, int columnCount);
  QWidget* makePage();
  devices::PosPort& selectedPort() const;
  void showSettings();
  void applySettings();

  Services& services_;
  int portNumber_;
};

}  // namespace keyboard_setup
