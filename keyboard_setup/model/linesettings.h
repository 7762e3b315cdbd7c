#pragma once

#include <QString>
#include <array>

namespace keyboard_setup {

inline constexpr int lineCount = 4;  // COM1 to COM4

// The serial settings of a line, "9600,n,8,1" as a text.
struct LineSettings {
  static constexpr std::array speeds{19200, 9600, 4800, 2400, 1200, 600, 300, 150};

  static LineSettings from(const QString& text);  // what is missing or invalid gets its default value
  QString text() const;

  int speed = 9600;
  char parity = 'n';  // 'n': none, 'o': odd, 'e': even
  int dataBits = 8;
  int stopBits = 1;
};

// The serial line that is chosen for a layout window, or for the main window while no layout is open.
class ChosenLine {
 public:
  const QString& settings() const { return settings_; }
  // Invalid settings change nothing.
  void setSettings(const QString& text);

  int number = 1;  // 0: no line is chosen

 private:
  QString settings_ = LineSettings().text();
};

}  // namespace keyboard_setup
