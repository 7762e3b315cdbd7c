// Writes the memory maps of the simulated registers into the folder that the command line names.
#include <QCoreApplication>

#include "memory_tools/image/image.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "simulator/memory/firmware.h"

namespace {

using namespace memory_tools;

Machine mapOf(const simulator::Firmware& firmware) {
  Machine machine{firmware.family, firmware.release};
  for (const simulator::Firmware::Item& table : firmware.items) {
    Item item{table.name};
    for (int entry = 0; entry < table.entries; ++entry)
      item.areas.push_back({platform::upperHex(table.address + entry * table.length), QString::number(table.length)});
    machine.items.push_back(item);
  }
  return machine;
}

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  if (argc != 2)
    return 1;
  for (const QString& family : {brevix, arvo}) {
    Machines map;
    for (const simulator::Firmware& firmware : simulator::firmwaresOf(family))
      map.push_back(mapOf(firmware));
    platform::writeFile(QCoreApplication::arguments().last() + u'/' + mapFileName(family), toFileContent(map));
  }
}
