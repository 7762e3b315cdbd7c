#include "keyboard_setup/model/mismatch.h"

#include <algorithm>

namespace keyboard_setup {

Mismatches compareDevices(const Chain& setup, const QByteArray& reportedCodes) {
  std::vector<const Device*> attachedDevices;
  for (const char code : reportedCodes) {
    if (const Device* device = findDevice(quint8(code)))
      attachedDevices.push_back(device);
  }
  Mismatches mismatches;
  for (const DeviceRecord& record : setup.records()) {
    if (std::ranges::count(attachedDevices, record.kind(), &Device::kind) == 0)
      mismatches[Mismatch::NotAttached].push_back(record.device);
  }
  std::vector<const Device*> modules;  // the attached modules that the setup has, too
  for (const Device* device : attachedDevices) {
    if (!setup.has(device->kind)) {
      mismatches[Mismatch::NotInSetup].push_back(device);
      continue;
    }
    if (setup.record(device->kind).device != device)
      mismatches[Mismatch::DifferentSetting].push_back(device);
    if (!isPartOfMainKeyboard(device->kind))
      modules.push_back(device);
  }
  if (!std::ranges::is_sorted(modules, {}, [&setup](const Device* device) { return setup.indexOf(device->kind); }))
    mismatches[Mismatch::DifferentOrder] = modules;
  return mismatches;
}

}  // namespace keyboard_setup
