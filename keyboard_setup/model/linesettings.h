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

// The line that a layout window works on, or the main window while it has none.
class ChosenLine {
 public:
  const QString& settings() const { return settings_; }
  void setSettings(const QString& text);  // one that is not valid changes nothing

  int number = 1;  // 0: none could be switched on

 private:
  QString settings_ = LineSettings().text();
};

}  // namespace keyboard_setup
