#pragma once

#include <span>
#include <variant>

#include "configurator/shell/abstractarchivepanel.h"
#include "configurator/shell/editors.h"

namespace configurator {

// A button of the main window.
struct MainCommand {
  enum Group { Data, Exchange, Miscellaneous, Databases, Settings, Transfers };  // the first three are for files
  enum class Own { CloseConfiguration, ChoosePenDrive };                         // what the main window does itself

  // When the button is enabled. A button that lets the user choose a configuration is also disabled while the archive
  // has none for the program's model and language.
  enum class Needs {
    NoneOpen,
    OpenOne,
    OpenInArchive,  // an open configuration of the archive, not a pen drive
    KeyTable,       // an open configuration, except in the case NoKeyTable
    // A configuration of a touch model is open, but lacks the files that the keyboard editor needs.
    NoKeyTable,
    Register,
    WritableRegister,
  };

  // What the button does: a command of the main window's own, a window that opens, an action for which the user chooses
  // a configuration, or a function of the archive panel.
  using Does = std::variant<Own, Editor, ArchiveAction, void (AbstractArchivePanel::*)()>;

  struct Caption {
    Text words;
    const char* form = "%1";
    Text more{};  // replaces %2 in `form`
  };

  int index;  // in the main window's fileCommands or registerCommands
  const char* icon;
  Caption caption;
  Text toolTip;
  Group group;
  Does does;
  Needs needs = Needs::Register;
  quint32 onlyFor = 0;  // models with this trait; 0: all models
  quint32 notFor = 0;

  bool worksOnFiles() const { return group < Databases; }
  QString text(const Texts& texts) const;
};

std::span<const MainCommand> mainCommands();  // in the order in which they stand in their groups

}  // namespace configurator
