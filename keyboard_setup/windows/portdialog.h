#pragma once

#include <QButtonGroup>
#include <QPushButton>
#include <QTabBar>

#include "keyboard_setup/windows/desk.h"
#include "platform/window.h"

class QGroupBox;

namespace keyboard_setup {

// The serial settings of the POS lines that are free. Every click goes to its line at once. Without such a line the
// dialog says so and does not appear.
class frmPortSetup : public platform::Window {
  Q_OBJECT

 public:
  frmPortSetup(Desk& desk, int CommsPort, QWidget* parent);

  QTabBar* const TabStrip1;
  // The id of an option is its value.
  QButtonGroup BaudRateOption, ParityOption, DataBitsOption, StopBitsOption;
  QPushButton* const ExitCommand;

 protected:
  void load() override;

 private:
  using Options = std::vector<std::pair<QString, int>>;
  QGroupBox* makeFrame(const QString& caption, QButtonGroup& group, const Options& options, int columns);
  QWidget* makePage();
  devices::PosPort& CurrentLine() const;
  void showLine();
  void apply();

  Desk& desk_;
  int configured_;
};

}  // namespace keyboard_setup
