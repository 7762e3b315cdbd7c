#pragma once

#include <QString>
#include <algorithm>
#include <functional>
#include <span>

// Functions for the programs that simulate a device. These programs print where the device can be reached, and carry
// out the commands that the user types on the console, one on each line.
namespace simulator {

void print(const QString& line);
// Prints an error message and returns the exit code for a program that fails. The message goes to the error output,
// because the first line of the standard output must tell where the device can be reached.
int printError(const QString& reason);

// From now on, Ctrl+C and the like do not end the program at once. They make runEventLoop() return, so that
// main() can clean up.
void catchEndSignals();

// Runs the program until "quit" is typed or the system tells it to end. Every other line that is typed goes to the
// callback. Returns the program's exit code.
int runEventLoop(const std::function<void(const QString& line)>& handleLine);

template <class Device>
struct ConsoleCommand {
  const char* name;
  const char* help;
  void (*run)(Device&, const QString& rest);
};

// Returns the list of the commands that the user can type.
template <class Device>
QString commandList(std::span<const ConsoleCommand<Device>> commands) {
  QString list;
  for (const ConsoleCommand<Device>& command : commands)
    list += QStringLiteral("  %1 %2\n").arg(command.name, command.help);
  return list + "  quit end";
}

// Runs the program and carries out the command on each line that is typed. An unknown command is answered with the list
// of commands. Returns the program's exit code.
template <class Device>
int runConsole(Device& device, std::span<const ConsoleCommand<Device>> commands) {
  return runEventLoop([&](const QString& line) {
    const QString name = line.section(u' ', 0, 0);
    const auto it = std::ranges::find_if(commands, [&](const auto& command) { return name == command.name; });
    if (it != commands.end())
      return it->run(device, line.section(u' ', 1));
    print(commandList(commands));
  });
}

}  // namespace simulator
