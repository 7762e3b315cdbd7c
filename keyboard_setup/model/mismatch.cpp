#include "keyboard_setup/model/mismatch.h"

#include <algorithm>

namespace keyboard_setup {

Mismatches compareDevices(const Chain& setup, const QByteArray& reportedCodes) {
  std::vector<const Device*> attached;
  for (const char code : reportedCodes) {
    if (const Device* device = findDevice(quint8(code)))
      attached.push_back(device);
  }
  Mismatches found;
  for (const DeviceRecord& record : setup.records()) {
    if (std::ranges::count(attached, record.kind(), &Device::kind) == 0)
      found[Mismatch::NotAttached].push_back(record.device);
  }
  std::vector<const Device*> modules;  // the attached modules that the setup has, too
  for (const Device* device : attached) {
    if (!setup.has(device->kind)) {
      found[Mismatch::NotInSetup].push_back(device);
      continue;
    }
    if (setup.record(device->kind).device != device)
      found[Mismatch::OtherSetting].push_back(device);
    if (!isPartOfMainKeyboard(device->kind))
      modules.push_back(device);
  }
  if (!std::ranges::is_sorted(modules, {}, [&setup](const Device* device) { return setup.indexOf(device->kind); }))
    found[Mismatch::OtherOrder] = modules;
  return found;
}

}  // namespace keyboard_setup
