#pragma once

#include <span>
#include <variant>

#include "configurator/shell/abstractarchivepanel.h"
#include "configurator/shell/editors.h"

namespace configurator {

// A button of the main window.
struct MainCommand {
  enum Group { Data, Exchange, Miscellaneous, Databases, Settings, Transfers };  // the first three on files
  enum class Own { CloseConfiguration, ChoosePenDrive };                         // what the main window does itself

  // When it can be pressed. A choice of a configuration also needs one in the archive.
  enum class Needs {
    NoneOpen,
    OpenOne,
    OpenInArchive,  // not one of a pen drive
    KeyTable,       // an open one whose keys the keyboard editor takes
    NoKeyTable,     // an open one of a touch model that lacks them
    Register,
    WritableRegister,
  };

  // What it opens, what it is the choice of a configuration for, or what else it asks of the archive.
  using Does = std::variant<Own, Editor, ArchiveAction, void (AbstractArchivePanel::*)()>;

  struct Caption {
    Text words;
    const char* form = "%1";
    Text more{};  // the form's %2
  };

  int index;  // in the main window's fileCommands or registerCommands
  const char* icon;
  Caption caption;
  Text toolTip;
  Group group;
  Does does;
  Needs needs = Needs::Register;
  quint32 onlyFor = 0;  // models of this trait; 0: all
  quint32 notFor = 0;

  bool worksOnFiles() const { return group < Databases; }
  QString text(const Texts& texts) const;
};

std::span<const MainCommand> mainCommands();  // in the order in which they stand in their groups

}  // namespace configurator
