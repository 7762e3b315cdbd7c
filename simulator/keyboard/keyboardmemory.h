#pragma once

#include <QByteArray>
#include <vector>

// The memory of a chain of POS keyboard modules. A chain is given by the codes of its devices in their order, one byte
// each.
namespace simulator {

// Whether such a chain exists: first the main keyboard, then its display and its key lock if it has them, then other
// devices; none of them twice.
bool isKeyboardChain(const QByteArray& chain);

// The 8192 bytes of flash memory with which a chain leaves the factory.
QByteArray factoryFlash(const QByteArray& chain);

// Each module has a block of eight bytes that tells which devices it has. The main keyboard, its display and its key
// lock share a block, but each of them has an address of its own.
class Identities {
 public:
  explicit Identities(const QByteArray& chain);

  QByteArray chain() const;
  QByteArray* blockAt(int address);  // null: no module has this address

 private:
  std::vector<QByteArray> blocks_;
};

}  // namespace simulator
