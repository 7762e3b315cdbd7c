#pragma once

#include <QMenuBar>

#include "keyboard_setup/model/chain.h"
#include "keyboard_setup/model/poscfg.h"
#include "keyboard_setup/windows/messages.h"

namespace keyboard_setup {

// The frame's menus. They serve whichever layout window is active, and the frame itself while there is none.
struct Menus {
  Menus(QMenuBar& bar, const Messages& messages);

  // The chain is that of the active window, null without one. A busy program offers nothing but its help.
  void refresh(const Chain* chain, bool busy) const;

  QMenu *FileMenu, *LayoutMenu, *LayoutMenuAdd, *CommunicationsMenu, *CommunicationsMenuLines, *ToolsMenu,
      *ToolsMenuFlashDump, *WindowMenu, *HelpMenu;
  QAction *FileMenuNew, *FileMenuOpen, *FileMenuSave, *FileMenuSaveAs, *FileMenuClose, *FileMenuScan, *FileMenuExit;
  QAction *LayoutMenuAddQBMASTER, *LayoutMenuAddQB64, *LayoutMenuAddMCR, *LayoutMenuAddICCR, *LayoutMenuDel,
      *LayoutMenuMove;
  std::array<QAction*, lineCount> CommunicationsMenuLine;
  QAction* CommunicationsMenuSettings;
  QAction *ToolsMenuRescanLine, *ToolsMenuFlashDownload, *ToolsMenuFlashVerify, *ToolsMenuFlashDumpSetup,
      *ToolsMenuFlashDumpUpload, *EpromWizard;
  QAction *HelpMenuGuide, *HelpMenuAbout;

  std::array<std::pair<QAction*, Kind>, 4> addItems() const;
};

}  // namespace keyboard_setup
