#pragma once

#include <QByteArray>
#include <vector>

// The memory of a chain of POS keyboard modules. A chain is given by the codes of its devices in their order, one byte
// each.
namespace simulator {

// Whether a keyboard can have this chain of devices: first the main keyboard, then its display and its key lock if it
// has them, then other devices. No device may be there twice, and only one can be a card reader.
bool isKeyboardChain(const QByteArray& chain);

// The content of the flash memory, 8192 bytes, in a new keyboard with this chain of devices.
QByteArray factoryFlash(const QByteArray& chain);

// Tells which devices the modules of a chain have, in a block of eight bytes for each module. The main keyboard, its
// display and its key lock share a block, but each of these devices has an address of its own.
class Identities {
 public:
  explicit Identities(const QByteArray& chain);

  QByteArray chain() const;
  QByteArray* blockAt(int address);  // null: no module has this address

 private:
  std::vector<QByteArray> blocks_;
};

}  // namespace simulator
