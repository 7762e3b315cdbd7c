#include "keyboard_setup/windows/menus.h"

namespace keyboard_setup {

Menus::Menus(QMenuBar& bar, const Messages& messages) {
  fileMenu = bar.addMenu(messages[Message{300}]);
  newLayoutAction = fileMenu->addAction(messages[Message{301}], Qt::CTRL | Qt::Key_N);
  openAction = fileMenu->addAction(messages[Message{302}], Qt::CTRL | Qt::Key_O);
  saveAction = fileMenu->addAction(messages[Message{303}], Qt::CTRL | Qt::Key_S);
  saveAsAction = fileMenu->addAction(messages[Message{304}]);
  closeAction = fileMenu->addAction(messages[Message{305}]);
  fileMenu->addSeparator();
  scanAction = fileMenu->addAction(messages[Message{341}]);
  fileMenu->addSeparator();
  exitAction = fileMenu->addAction(messages[Message{306}]);

  layoutMenu = bar.addMenu(messages[Message{310}]);
  modulesMenu = layoutMenu->addMenu(messages[Message{311}]);
  addMainKeyboardAction = modulesMenu->addAction(messages[Message{314}]);
  addExtensionAction = modulesMenu->addAction(messages[Message{315}]);
  addCardReaderAction = modulesMenu->addAction(messages[Message{316}]);
  addChipCardUnitAction = modulesMenu->addAction(messages[Message{317}]);
  removeAction = layoutMenu->addAction(messages[Message{312}]);
  moveAction = layoutMenu->addAction(messages[Message{313}]);

  communicationsMenu = bar.addMenu(messages[Message{320}]);
  linesMenu = communicationsMenu->addMenu(messages[Message{323}]);
  for (int number = 1; QAction * &item : lineActions) {
    item = linesMenu->addAction(QStringLiteral("Com&%1").arg(number++));
    item->setCheckable(true);
  }
  editLinesAction = communicationsMenu->addAction(messages[Message{324}]);

  toolsMenu = bar.addMenu(messages[Message{340}]);
  rescanAction = toolsMenu->addAction(messages[Message{342}]);
  writeKeyboardAction = toolsMenu->addAction(messages[Message{343}]);
  verifyAction = toolsMenu->addAction(messages[Message{344}]);
  dumpMenu = toolsMenu->addMenu(messages[Message{345}]);
  dumpSetupAction = dumpMenu->addAction(messages[Message{346}]);
  dumpReadoutAction = dumpMenu->addAction(messages[Message{347}]);
  toolsMenu->addSeparator();
  wizardAction = toolsMenu->addAction("EEPROM &Wizard");

  windowMenu = bar.addMenu(messages[Message{350}]);

  helpMenu = bar.addMenu(messages[Message{360}]);
  helpAction = helpMenu->addAction(messages[Message{361}], Qt::Key_F1);
  aboutAction = helpMenu->addAction(messages[Message{362}]);
}

std::array<std::pair<QAction*, Kind>, 4> Menus::actionsToAddModules() const {
  return {{{addMainKeyboardAction, Kind::MainKeyboard},
           {addExtensionAction, Kind::Extension},
           {addCardReaderAction, Kind::CardReader},
           {addChipCardUnitAction, Kind::ChipCardUnit}}};
}

void Menus::refresh(const Chain* chain, bool busy) const {
  // Disabling a menu is not enough: its items could still be chosen with their shortcuts and in the toolbar.
  const auto setEnabled = [busy](bool enabled, std::initializer_list<QAction*> items) {
    for (QAction* item : items)
      item->setEnabled(enabled && !busy);
  };
  const int moduleCount = chain ? chain->moduleCount() : 0;
  setEnabled(true, {fileMenu->menuAction(), newLayoutAction, openAction, scanAction, exitAction,
                    communicationsMenu->menuAction(), editLinesAction});
  setEnabled(chain != nullptr, {saveAction, saveAsAction, closeAction, layoutMenu->menuAction(),
                                toolsMenu->menuAction(), rescanAction, wizardAction, windowMenu->menuAction()});
  for (const auto& [item, kind] : actionsToAddModules())
    setEnabled(chain && !chain->has(kind) && chain->isEmpty() == (kind == Kind::MainKeyboard), {item});
  setEnabled(moduleCount < int(actionsToAddModules().size()), {modulesMenu->menuAction()});
  setEnabled(moduleCount > 0, {removeAction, writeKeyboardAction, verifyAction, dumpMenu->menuAction(), dumpSetupAction,
                               dumpReadoutAction});
  setEnabled(moduleCount > 2, {moveAction});
}

}  // namespace keyboard_setup
