#pragma once

#include <QMdiArea>

#include "keyboard_setup/windows/eepromwizard.h"
#include "keyboard_setup/windows/layoutwindow.h"
#include "keyboard_setup/windows/toolbar.h"

namespace keyboard_setup {

// The program's main window: it holds the layout windows and passes commands to the active one.
class MainWindow : public platform::Window {
  Q_OBJECT

 public:
  MainWindow(const Messages& messages, const ChosenLine& line);
  ~MainWindow() override;

  StatusBar* const mainStatusBar;
  Services services;
  const Menus menus;
  Toolbar* const toolbar;

  LayoutWindow* activeLayout() const { return layouts_.empty() ? nullptr : layouts_.back(); }
  EepromWizard* visibleWizard() const { return wizard_ && wizard_->isVisible() ? wizard_.data() : nullptr; }
  ChosenLine& activeLine() { return layouts_.empty() ? port_ : layouts_.back()->line; }

 protected:
  void prepareToShow() override;
  void handleCloseRequest() override;
  bool filterKeyPress(QKeyEvent* event) override;

 private:
  void connectFileMenu();
  void connectLayoutCommands();
  void connectOtherMenus();
  void refresh();

  std::unique_ptr<LayoutWindow> makeLayout();
  LayoutWindow& showLayout(std::unique_ptr<LayoutWindow> newLayout);
  QPoint freePosition(const LayoutWindow& layoutWindow) const;
  void setActiveLayout(QMdiSubWindow* subWindow);
  void removeLayout(LayoutWindow* layoutWindow);
  void fillWindowMenu();

  void selectLine(int lineNumber);  // selects no line if this one cannot be used
  void showEepromWizard();
  void showAbout() const;

  ChosenLine port_;
  int lastLayoutNumber_ = 0;
  QMdiArea* mdiArea_;
  std::vector<LayoutWindow*> layouts_;  // the last one is the active window
  QPointer<EepromWizard> wizard_;
};

}  // namespace keyboard_setup
