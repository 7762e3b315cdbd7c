#pragma once

#include <QString>
#include <array>

namespace launcher {

struct Machine {
  const char* menuText;
  const char* name;     // as the window shows it
  const char* section;  // its section in TolvIta.ini, and the argument with which its tools are started
};

// The machines, in the order of their numbers.
inline constexpr std::array<Machine, 20> machines{{
    {"BREVIX", "BREVIX", "BREVIX"},
    {"ARVO", "ARVO", "ARVO"},
    {"KRV PJ", "KRV PJ", "KRV PJ"},
    {"KRV EJ", "KRV EJ", "KRV EJ"},
    {"QLP60 Fiscale", "QLP60 Fiscale", "QLP60F"},
    {"VELMORA 240", "VELMORA 240", "VELMORA 240"},
    {"VELMORA 120", "VELMORA 120", "VELMORA 120"},
    {"VELMORA 310", "VELMORA 310", "VELMORA 310"},
    {"VELMORA 360", "VELMORA 360", "VELMORA 360"},
    {"QLP60FX", "QLP60FX", "QLP60FX"},
    {"VELMORA DART", "VELMORA DART", "VELMORA DART"},
    {"VELMORA 420", "VELMORA 420", "VELMORA 420"},
    {"VELMORA 180", "VELMORA 180", "VELMORA 180"},
    {"QLP120 Fiscale", "QLP120FX", "QLP120FX"},
    {"VELMORA 150", "VELMORA 150", "VELMORA 150"},
    {"VTap", "VTAP", "VTAP"},
    {"VELMORA 4200 PLUS", "VELMORA 4200 PLUS", "VELMORA 4200"},
    {"VELMORA 1800", "VELMORA 1800", "VELMORA 1800"},
    {"Velmora 4200 I", "VELMORA 4200 I", "VELMORA 4200I"},
    {"Velmora 1800 I", "VELMORA 1800 I", "VELMORA 1800I"},
}};

inline const Machine& machine(int number) {
  return machines.at(static_cast<std::size_t>(number - 1));
}

// The numbers of the machines in the order of the menu; 0: a separator. QLP60FX (10) is not in the menu, because users
// find it under the name of its twin, QLP60 Fiscale.
inline constexpr std::array menuOrder{1, 2, 3, 4, 0, 5, 7, 6, 8, 9, 11, 0, 12, 13, 14, 15, 0, 16, 17, 18, 0, 19, 20};

struct Tool {
  QString file;    // empty: the machine lacks this tool
  QString folder;  // its folder, directly below the launcher's
  QString name;
  QString purpose;  // one line in the user's language
};

// The machines and their tools, as TolvIta.ini describes them.
struct MachineTable {
  static constexpr std::size_t ToolCount = 6;
  struct Row {
    bool isAvailable = true;
    std::array<Tool, ToolCount> tools;
  };

  Tool portSetup;
  std::array<Row, machines.size()> rows;

  const Row& row(int number) const { return rows.at(static_cast<std::size_t>(number - 1)); }
};

// Reads the INI file into the table. If the file no longer describes a machine, the machine disappears from the menu.
// Its tools stay in the table, because the main window may still show them.
void readMachines(const QString& iniFile, const QString& language, MachineTable& table);

}  // namespace launcher
