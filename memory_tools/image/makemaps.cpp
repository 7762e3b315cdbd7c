// Writes the memory maps of the simulated registers into the folder that the command line names.
#include <QCoreApplication>

#include "memory_tools/image/image.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "simulator/memory/firmware.h"

namespace {

using namespace memory_tools;

RegisterMemory toRegisterMemory(const simulator::Firmware& firmware) {
  RegisterMemory memory{firmware.family, firmware.release};
  for (const simulator::Firmware::Item& firmwareItem : firmware.items) {
    Item item{firmwareItem.name};
    for (int index = 0; index < firmwareItem.entryCount; ++index)
      item.areas.push_back({platform::upperHex(firmwareItem.address + index * firmwareItem.length),
                            QString::number(firmwareItem.length)});
    memory.items.push_back(item);
  }
  return memory;
}

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  if (argc != 2)
    return 1;
  for (const QString& family : {brevix, arvo}) {
    MemoryFile map;
    for (const simulator::Firmware& firmware : simulator::firmwareReleases(family))
      map.push_back(toRegisterMemory(firmware));
    platform::writeFile(QCoreApplication::arguments().last() + u'/' + mapFileName(family), toFileContent(map));
  }
}
