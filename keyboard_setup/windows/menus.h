#pragma once

#include <QMenuBar>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/linesettings.h"
#include "keyboard_setup/windows/messages.h"

namespace keyboard_setup {

// The menus of the main window. Most of their commands apply to the active layout window.
struct Menus {
  Menus(QMenuBar& bar, const Messages& messages);

  // Enables the commands that are possible now. `chain` is the chain of the active layout window; null: no layout
  // window is open. While the program is busy, only the help menu is enabled.
  void refresh(const Chain* chain, bool busy) const;

  QMenu *fileMenu, *layoutMenu, *modulesMenu, *communicationsMenu, *linesMenu, *toolsMenu, *dumpMenu, *windowMenu,
      *helpMenu;
  QAction *newLayoutAction, *openAction, *saveAction, *saveAsAction, *closeAction, *scanAction, *exitAction;
  QAction *addMainKeyboardAction, *addExtensionAction, *addCardReaderAction, *addChipCardUnitAction, *removeAction,
      *moveAction;
  std::array<QAction*, lineCount> lineActions;
  QAction* editLinesAction;
  QAction *rescanAction, *writeKeyboardAction, *verifyAction, *dumpSetupAction, *dumpReadoutAction, *wizardAction;
  QAction *helpAction, *aboutAction;

  std::array<std::pair<QAction*, Kind>, 4> actionsToAddModules() const;
};

}  // namespace keyboard_setup
