#pragma once

#include "keyboard_setup/line/posline.h"
#include "keyboard_setup/model/linesettings.h"
#include "keyboard_setup/windows/messages.h"
#include "keyboard_setup/windows/statusbar.h"

namespace keyboard_setup {

// The texts, the status bar and the serial lines, which the windows of the program share. Line numbers begin with 1;
// 0 stands for no line.
struct Services {
  const Messages& messages;
  StatusBar& statusBar;
  std::array<PosLine, lineCount> lines{PosLine(1), PosLine(2), PosLine(3), PosLine(4)};
  int wizardLineNumber = 0;  // the line that the EEPROM wizard has open; the user can choose this line, but not use it

  PosLine& line(int lineNumber) { return lines.at(lineNumber - 1); }
  bool isSelectable(int lineNumber) {
    return lineNumber > 0 && (lineNumber == wizardLineNumber || line(lineNumber).canOpenPort());
  }
  int selectableLineNumber(int preferredNumber = 0);  // the preferred line, else the first that is selectable, else 0
  bool checkLine(int lineNumber);                     // false: the line cannot be used, and the user was told why
  void showLineUnavailable(int lineNumber) const;
};

}  // namespace keyboard_setup
