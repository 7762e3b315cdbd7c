#pragma once

#include <QByteArray>
#include <vector>

// The memory of a POS keyboard. Such a keyboard is a chain of devices, such as the main keyboard, a key lock and a card
// reader. `chain` has the code of each device, one byte each, in the order of the devices.
namespace simulator {

// Whether a keyboard can have this chain of devices: first the main keyboard, then its display and its key lock if it
// has them, then other devices. No device may be there twice, and only one can be a card reader.
bool isValidChain(const QByteArray& chain);

// The content of the flash memory, 8192 bytes, in a new keyboard with this chain of devices.
QByteArray factoryFlash(const QByteArray& chain);

// Reports which devices a keyboard has. Each module of the keyboard lists its devices in a block of eight bytes. The
// main keyboard, its display and its key lock are one module, so blockOfModule() returns the same block for their
// addresses.
class IdentityBlocks {
 public:
  explicit IdentityBlocks(const QByteArray& chain);

  QByteArray deviceCodes() const;
  QByteArray* blockOfModule(int address);  // null: no module has this address

 private:
  std::vector<QByteArray> blocks_;
};

}  // namespace simulator
