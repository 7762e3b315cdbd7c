#include "keyboard_setup/model/configuration.h"

#include "keyboard_setup/model/failure.h"
#include "keyboard_setup/model/keymap.h"

namespace keyboard_setup {
namespace {

void addReportedDevice(const Device& device, Chain& chain) {
  if (device.kind == Kind::KeyLock)
    return;
  if (device.kind != Kind::Display)
    chain.addModule(device.kind);
  // The keyboard must report the display after the main keyboard and before all other modules.
  else if (chain.moduleCount() != 1)
    throw Failure(syntaxError);
  chain.record(device.kind).device = &device;
}

}  // namespace

Chain reportedChain(const QByteArray& reportedCodes, const FlashImage& image, const Chain& previousChain) {
  Chain chain;
  std::vector<Kind> reportedKinds;
  for (const char code : reportedCodes) {
    if (const Device* device = findDevice(quint8(code))) {
      addReportedDevice(*device, chain);
      reportedKinds.push_back(device->kind);
    }
  }
  for (const KindInfo& info : kindInfos()) {
    if (std::ranges::count(reportedKinds, info.kind) == 0)
      chain.removeDevice(chain.indexOf(info.kind));
  }
  chain.copySettingsFrom(previousChain);
  for (const KindInfo& info : kindInfos()) {
    if (info.rowCount == 0 || !chain.has(info.kind))
      continue;
    DeviceRecord& record = chain.record(info.kind);
    if (QByteArray map = readKeyMap(record, image); !map.isEmpty()) {
      resolveKeyOverlaps(map, info.gridSize());
      record.keyMap = map;
    }
  }
  return chain;
}

void Configuration::setChain(Chain chain) {
  chain_ = std::move(chain);
  writeConfigurationBytes(chain_, origin_, setupImage_);
}

void Configuration::setScannedChain(Chain chain, const Readout& readout) {
  origin_ = Origin::Scanned;
  setChain(std::move(chain));
  lastReadout_ = readout;
  copyKeyboardBytes(setupImage_, readout.image);
}

}  // namespace keyboard_setup
