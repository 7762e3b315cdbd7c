#pragma once

#include <QMdiArea>

#include "keyboard_setup/windows/layoutwindow.h"
#include "keyboard_setup/windows/toolbar.h"
#include "keyboard_setup/windows/wizard.h"

namespace keyboard_setup {

// The program's main window: it holds the layout windows and gives each command to the active one.
class MDIForm1 : public platform::Window {
  Q_OBJECT

 public:
  MDIForm1(const Messages& messages, const PosCfg& cfg);
  ~MDIForm1() override;

  StatusStrip* const StatusBarStrip;
  Desk desk;
  const Menus menus;
  Toolbar* const Toolbar2;

  frmConfig* activeLayout() const { return layouts_.empty() ? nullptr : layouts_.back(); }
  frmEeprom* wizard() const { return wizard_ && wizard_->isVisible() ? wizard_.data() : nullptr; }
  PosCfg& CurrentCfg() { return layouts_.empty() ? MainCfg : layouts_.back()->Cfg; }

 protected:
  void load() override;
  void exitCommand() override;
  bool keyPreview(QKeyEvent* event) override;

 private:
  void connectFileMenu();
  void connectLayoutCommands();
  void connectOtherMenus();
  void refresh();

  std::unique_ptr<frmConfig> makeLayout();
  frmConfig& showLayout(std::unique_ptr<frmConfig> layout);
  QPoint freePlace(const frmConfig& layout) const;
  void activate(QMdiSubWindow* window);
  void forget(frmConfig* layout);
  void listLayouts();

  void chooseLine(int number);
  void showWizard();
  void showAbout() const;

  PosCfg MainCfg;
  int PanelCounter = 0;
  QMdiArea* area_;
  std::vector<frmConfig*> layouts_;  // the one that was active last stands last
  QPointer<frmEeprom> wizard_;
};

}  // namespace keyboard_setup
