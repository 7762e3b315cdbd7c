#include "keyboard_setup/model/configuration.h"

#include "keyboard_setup/model/failure.h"
#include "keyboard_setup/model/keymap.h"

namespace keyboard_setup {
namespace {

void addReported(const Device& device, Chain& chain) {
  if (device.kind == Kind::KEYLOCK)
    return;
  if (device.kind != Kind::LCD)
    chain.AddModule(device.kind);
  else if (chain.moduleCount() != 1)  // a display belongs right behind its keyboard
    throw Failure(syntaxError);
  chain.record(device.kind).device = &device;
}

}  // namespace

Chain BuildFromDeviceMap(const QByteArray& reported, const Image& flash) {
  Chain chain;
  std::vector<Kind> found;
  for (const char code : reported) {
    if (const Device* device = findDevice(quint8(code))) {
      addReported(*device, chain);
      found.push_back(device->kind);
    }
  }
  // Before the key maps are read: the tables behind a missing part stand earlier.
  for (const KindInfo& info : kinds()) {
    if (std::ranges::count(found, info.kind) == 0)
      chain.RemoveDevice(chain.indexOf(info.kind));
  }
  for (const KindInfo& info : kinds()) {
    if (info.Rows > 0 && chain.has(info.kind)) {
      ModuleRecord& record = chain.record(info.kind);
      record.KeyMap = KeyMapFromImage(record, flash);
      CheckKeyMap(record.KeyMap, info.grid());
    }
  }
  return chain;
}

void Configuration::setChain(Chain chain) {
  chain_ = std::move(chain);
  buildImage(chain_, lineByte_, setup_);
}

void Configuration::takeFile(Chain chain) {
  setChain(std::move(chain));
  upload_ = setup_;
}

void Configuration::takeScan(Chain chain, const Image& flash) {
  lineByte_ = LineByte::Scanned;
  setChain(std::move(chain));
  upload_ = flash;
  takeOwnBytes(setup_, upload_);
}

}  // namespace keyboard_setup
