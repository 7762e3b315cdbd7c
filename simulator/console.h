#pragma once

#include <QString>
#include <algorithm>
#include <functional>
#include <span>

// What the programs around the simulated devices share: they say where they are and take orders, a line each.
namespace simulator {

void print(const QString& line);
// On a channel of its own, so that whoever starts a device can wait for the line that says where it is. Returns the
// program's exit code.
int fail(const QString& reason);

// From now on the system's request to end waits for serveLines(), so that what was set up is also taken down.
void holdEndSignals();

// Runs the program until it reads "quit" or the system tells it to end. Returns its exit code.
int serveLines(const std::function<void(const QString& line)>& obey);

template <class Device>
struct Order {
  const char* name;
  const char* help;
  void (*obey)(Device&, const QString& rest);
};

// A line that is no order is answered with the list of them.
template <class Device>
int serve(Device& device, std::span<const Order<Device>> orders) {
  return serveLines([&](const QString& line) {
    const QString name = line.section(u' ', 0, 0);
    const auto meant = std::ranges::find_if(orders, [&](const auto& order) { return name == order.name; });
    if (meant != orders.end())
      return meant->obey(device, line.section(u' ', 1));
    for (const Order<Device>& order : orders)
      print(QStringLiteral("  %1 %2").arg(order.name, order.help));
    print(QStringLiteral("  quit end"));
  });
}

}  // namespace simulator
