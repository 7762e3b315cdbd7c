#include "launcher/machines.h"

#include "platform/inifile.h"
#include "platform/numbers.h"

namespace launcher {

void readMachines(const QString& iniFile, const QString& language, MachineTable& table) {
  const platform::IniFile ini(iniFile);
  const auto readTool = [&](const QString& section) {
    return Tool{.file = ini.value(section, QStringLiteral("FILENAME")),
                .folder = ini.value(section, QStringLiteral("SUBDIR")),
                .name = ini.value(section, QStringLiteral("NAME")),
                .purpose = ini.value(section, language)};
  };
  const auto toolKey = [](std::size_t toolIndex) { return QStringLiteral("EXE_0%1").arg(toolIndex + 1); };

  table.portSetup = readTool(QStringLiteral("PORT SETTING"));
  std::array<Tool, MachineTable::ToolCount> tools;
  for (std::size_t toolIndex = 0; toolIndex < tools.size(); ++toolIndex) {
    tools[toolIndex] = readTool(toolKey(toolIndex));
  }

  for (std::size_t machineIndex = 0; machineIndex < machines.size(); ++machineIndex) {
    const QString section = QString::fromLatin1(machines[machineIndex].section);
    MachineTable::Row& row = table.rows[machineIndex];
    row.isAvailable = !ini.value(section, QStringLiteral("BMP")).isEmpty();
    for (std::size_t toolIndex = 0; row.isAvailable && toolIndex < tools.size(); ++toolIndex) {
      const bool hasTool = platform::leadingNumber(ini.value(section, toolKey(toolIndex))) != 0;
      row.tools[toolIndex] = hasTool ? tools[toolIndex] : Tool{};
    }
  }
}

}  // namespace launcher
