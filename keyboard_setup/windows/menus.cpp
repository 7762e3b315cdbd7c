#include "keyboard_setup/windows/menus.h"

namespace keyboard_setup {

Menus::Menus(QMenuBar& bar, const Messages& messages) {
  FileMenu = bar.addMenu(messages[Message{300}]);
  FileMenuNew = FileMenu->addAction(messages[Message{301}], Qt::CTRL | Qt::Key_N);
  FileMenuOpen = FileMenu->addAction(messages[Message{302}], Qt::CTRL | Qt::Key_O);
  FileMenuSave = FileMenu->addAction(messages[Message{303}], Qt::CTRL | Qt::Key_S);
  FileMenuSaveAs = FileMenu->addAction(messages[Message{304}]);
  FileMenuClose = FileMenu->addAction(messages[Message{305}]);
  FileMenu->addSeparator();
  FileMenuScan = FileMenu->addAction(messages[Message{341}]);
  FileMenu->addSeparator();
  FileMenuExit = FileMenu->addAction(messages[Message{306}]);

  LayoutMenu = bar.addMenu(messages[Message{310}]);
  LayoutMenuAdd = LayoutMenu->addMenu(messages[Message{311}]);
  LayoutMenuAddQBMASTER = LayoutMenuAdd->addAction(messages[Message{314}]);
  LayoutMenuAddQB64 = LayoutMenuAdd->addAction(messages[Message{315}]);
  LayoutMenuAddMCR = LayoutMenuAdd->addAction(messages[Message{316}]);
  LayoutMenuAddICCR = LayoutMenuAdd->addAction(messages[Message{317}]);
  LayoutMenuDel = LayoutMenu->addAction(messages[Message{312}]);
  LayoutMenuMove = LayoutMenu->addAction(messages[Message{313}]);

  CommunicationsMenu = bar.addMenu(messages[Message{320}]);
  CommunicationsMenuLines = CommunicationsMenu->addMenu(messages[Message{323}]);
  for (int number = 1; QAction * &item : CommunicationsMenuLine) {
    item = CommunicationsMenuLines->addAction(QStringLiteral("Com&%1").arg(number++));
    item->setCheckable(true);
  }
  CommunicationsMenuSettings = CommunicationsMenu->addAction(messages[Message{324}]);

  ToolsMenu = bar.addMenu(messages[Message{340}]);
  ToolsMenuRescanLine = ToolsMenu->addAction(messages[Message{342}]);
  ToolsMenuFlashDownload = ToolsMenu->addAction(messages[Message{343}]);
  ToolsMenuFlashVerify = ToolsMenu->addAction(messages[Message{344}]);
  ToolsMenuFlashDump = ToolsMenu->addMenu(messages[Message{345}]);
  ToolsMenuFlashDumpSetup = ToolsMenuFlashDump->addAction(messages[Message{346}]);
  ToolsMenuFlashDumpUpload = ToolsMenuFlashDump->addAction(messages[Message{347}]);
  ToolsMenu->addSeparator();
  EpromWizard = ToolsMenu->addAction("EEPROM &Wizard");

  WindowMenu = bar.addMenu(messages[Message{350}]);

  HelpMenu = bar.addMenu(messages[Message{360}]);
  HelpMenuGuide = HelpMenu->addAction(messages[Message{361}], Qt::Key_F1);
  HelpMenuAbout = HelpMenu->addAction(messages[Message{362}]);
}

std::array<std::pair<QAction*, Kind>, 4> Menus::addItems() const {
  return {{{LayoutMenuAddQBMASTER, Kind::QK096},
           {LayoutMenuAddQB64, Kind::QK064},
           {LayoutMenuAddMCR, Kind::MCR},
           {LayoutMenuAddICCR, Kind::ICCR}}};
}

void Menus::refresh(const Chain* chain, bool busy) const {
  // The items too, not only their menus: shortcuts and the toolbar follow the items.
  const auto enable = [busy](bool enabled, std::initializer_list<QAction*> items) {
    for (QAction* item : items)
      item->setEnabled(enabled && !busy);
  };
  const int modules = chain ? chain->moduleCount() : 0;
  enable(true, {FileMenu->menuAction(), FileMenuNew, FileMenuOpen, FileMenuScan, FileMenuExit,
                CommunicationsMenu->menuAction(), CommunicationsMenuSettings});
  enable(chain != nullptr, {FileMenuSave, FileMenuSaveAs, FileMenuClose, LayoutMenu->menuAction(),
                            ToolsMenu->menuAction(), ToolsMenuRescanLine, EpromWizard, WindowMenu->menuAction()});
  for (const auto& [item, kind] : addItems())
    enable(chain && !chain->has(kind) && chain->isEmpty() == (kind == Kind::QK096), {item});
  enable(modules < int(addItems().size()), {LayoutMenuAdd->menuAction()});
  enable(modules > 0, {LayoutMenuDel, ToolsMenuFlashDownload, ToolsMenuFlashVerify, ToolsMenuFlashDump->menuAction(),
                       ToolsMenuFlashDumpSetup, ToolsMenuFlashDumpUpload});
  enable(modules > 2, {LayoutMenuMove});
}

}  // namespace keyboard_setup
