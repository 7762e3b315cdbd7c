#pragma once

#include <QString>
#include <array>

namespace keyboard_setup {

inline constexpr int lineCount = 4;  // COM1 to COM4

// The serial settings of a line, "9600,n,8,1" as a text.
struct LineSettings {
  static constexpr std::array speeds{19200, 9600, 4800, 2400, 1200, 600, 300, 150};

  static LineSettings from(const QString& text);  // what it does not understand stays as usual
  QString text() const;

  int speed = 9600;
  char parity = 'n';  // 'o', 'e'
  int dataBits = 8;
  int stopBits = 1;
};

// The settings of a layout window, and those of the main window while it has none.
class LayoutSettings {
 public:
  const QString& lineSettings() const { return lineSettings_; }
  void setLineSettings(const QString& text);  // one that is not valid changes nothing

  int number = 0;  // the windows count from 1
  QString path;
  int openFilter = 1, saveFilter = 1;
  int line = 1;  // 0: no line could be switched on
  bool hasChanges = false;

 private:
  QString lineSettings_ = LineSettings().text();
};

}  // namespace keyboard_setup
