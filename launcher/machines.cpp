#include "launcher/machines.h"

#include "platform/inifile.h"
#include "platform/numbers.h"

namespace launcher {

void readMachines(const QString& iniFile, const QString& language, MachineTable& table) {
  const auto readTool = [&](const QString& section) {
    return Tool{.file = platform::readProfile(iniFile, section, QStringLiteral("FILENAME")),
                .folder = platform::readProfile(iniFile, section, QStringLiteral("SUBDIR")),
                .name = platform::readProfile(iniFile, section, QStringLiteral("NAME")),
                .purpose = platform::readProfile(iniFile, section, language)};
  };
  const auto toolKey = [](std::size_t tool) { return QStringLiteral("EXE_0%1").arg(tool + 1); };

  table.portSetup = readTool(QStringLiteral("PORT SETTING"));
  std::array<Tool, MachineTable::ToolCount> tools;
  for (std::size_t tool = 0; tool < tools.size(); ++tool) {
    tools[tool] = readTool(toolKey(tool));
  }

  for (std::size_t machine = 0; machine < machines.size(); ++machine) {
    const QString section = QString::fromLatin1(machines[machine].section);
    MachineTable::Row& row = table.rows[machine];
    row.available = !platform::readProfile(iniFile, section, QStringLiteral("BMP")).isEmpty();
    for (std::size_t tool = 0; row.available && tool < tools.size(); ++tool) {
      const bool has = platform::leadingNumber(platform::readProfile(iniFile, section, toolKey(tool))) != 0;
      row.tools[tool] = has ? tools[tool] : Tool{};
    }
  }
}

}  // namespace launcher
