#include "keyboard_setup/windows/menus.h"

namespace keyboard_setup {

Menus::Menus(QMenuBar& bar, const Messages& messages) {
  fileMenu = bar.addMenu(messages[Message{300}]);
  newLayout = fileMenu->addAction(messages[Message{301}], Qt::CTRL | Qt::Key_N);
  open = fileMenu->addAction(messages[Message{302}], Qt::CTRL | Qt::Key_O);
  save = fileMenu->addAction(messages[Message{303}], Qt::CTRL | Qt::Key_S);
  saveAs = fileMenu->addAction(messages[Message{304}]);
  close = fileMenu->addAction(messages[Message{305}]);
  fileMenu->addSeparator();
  scan = fileMenu->addAction(messages[Message{341}]);
  fileMenu->addSeparator();
  exit = fileMenu->addAction(messages[Message{306}]);

  layoutMenu = bar.addMenu(messages[Message{310}]);
  modulesMenu = layoutMenu->addMenu(messages[Message{311}]);
  addMainKeyboard = modulesMenu->addAction(messages[Message{314}]);
  addExtension = modulesMenu->addAction(messages[Message{315}]);
  addCardReader = modulesMenu->addAction(messages[Message{316}]);
  addChipCardUnit = modulesMenu->addAction(messages[Message{317}]);
  remove = layoutMenu->addAction(messages[Message{312}]);
  move = layoutMenu->addAction(messages[Message{313}]);

  communicationsMenu = bar.addMenu(messages[Message{320}]);
  linesMenu = communicationsMenu->addMenu(messages[Message{323}]);
  for (int number = 1; QAction * &item : lineActions) {
    item = linesMenu->addAction(QStringLiteral("Com&%1").arg(number++));
    item->setCheckable(true);
  }
  editLines = communicationsMenu->addAction(messages[Message{324}]);

  toolsMenu = bar.addMenu(messages[Message{340}]);
  rescan = toolsMenu->addAction(messages[Message{342}]);
  writeKeyboard = toolsMenu->addAction(messages[Message{343}]);
  verify = toolsMenu->addAction(messages[Message{344}]);
  dumpMenu = toolsMenu->addMenu(messages[Message{345}]);
  dumpSetup = dumpMenu->addAction(messages[Message{346}]);
  dumpReadout = dumpMenu->addAction(messages[Message{347}]);
  toolsMenu->addSeparator();
  wizard = toolsMenu->addAction("EEPROM &Wizard");

  windowMenu = bar.addMenu(messages[Message{350}]);

  helpMenu = bar.addMenu(messages[Message{360}]);
  help = helpMenu->addAction(messages[Message{361}], Qt::Key_F1);
  about = helpMenu->addAction(messages[Message{362}]);
}

std::array<std::pair<QAction*, Kind>, 4> Menus::actionsToAddModules() const {
  return {{{addMainKeyboard, Kind::MainKeyboard},
           {addExtension, Kind::Extension},
           {addCardReader, Kind::CardReader},
           {addChipCardUnit, Kind::ChipCardUnit}}};
}

void Menus::refresh(const Chain* chain, bool busy) const {
  // Disabling a menu is not enough: its items could still be chosen with their shortcuts and in the toolbar.
  const auto enable = [busy](bool enabled, std::initializer_list<QAction*> items) {
    for (QAction* item : items)
      item->setEnabled(enabled && !busy);
  };
  const int moduleCount = chain ? chain->moduleCount() : 0;
  enable(true, {fileMenu->menuAction(), newLayout, open, scan, exit, communicationsMenu->menuAction(), editLines});
  enable(chain != nullptr, {save, saveAs, close, layoutMenu->menuAction(), toolsMenu->menuAction(), rescan, wizard,
                            windowMenu->menuAction()});
  for (const auto& [item, kind] : actionsToAddModules())
    enable(chain && !chain->has(kind) && chain->isEmpty() == (kind == Kind::MainKeyboard), {item});
  enable(moduleCount < int(actionsToAddModules().size()), {modulesMenu->menuAction()});
  enable(moduleCount > 0, {remove, writeKeyboard, verify, dumpMenu->menuAction(), dumpSetup, dumpReadout});
  enable(moduleCount > 2, {move});
}

}  // namespace keyboard_setup
