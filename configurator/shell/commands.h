#pragma once

#include <span>
#include <variant>

#include "configurator/shell/abstractarchivepanel.h"
#include "configurator/shell/editors.h"

namespace configurator {

// A button of the main window.
struct MainCommand {
  enum Group { Data, Exchange, Miscellaneous, Databases, Settings, Transfers };  // the first three are for files
  enum class WindowAction { CloseConfiguration, ChoosePenDrive };                // what the main window does itself

  // When the button is enabled. A button that lets the user choose a configuration is also disabled while the archive
  // has none for the program's model and language.
  enum class Requirement {
    NoneOpen,
    AnyOpen,
    OpenInArchive,  // an open configuration of the archive, not a pen drive
    FullKeyboard,   // an open configuration, except in the case OnlyIndirectAccess
    // A configuration of a touch model is open, but lacks the files that the keyboard editor needs.
    OnlyIndirectAccess,
    Register,
    WritableRegister,
  };

  // What the button does: a command of the main window's own, a window that opens, an action for which the user chooses
  // a configuration, or a function of the archive panel.
  using Action = std::variant<WindowAction, Editor, ArchiveAction, void (AbstractArchivePanel::*)()>;

  struct Caption {
    Text text;
    const char* format = "%1";
    Text secondText{};  // replaces %2 in `format`
  };

  int index;  // in the main window's fileButtons or registerButtons
  const char* icon;
  Caption caption;
  Text toolTip;
  Group group;
  Action action;
  Requirement requirement = Requirement::Register;
  quint32 requiredTrait = 0;  // models with this trait; 0: all models
  quint32 excludedTrait = 0;

  bool worksOnFiles() const { return group < Databases; }
  QString text(const Texts& texts) const;
};

std::span<const MainCommand> mainCommands();  // in the order in which they stand in their groups

}  // namespace configurator
