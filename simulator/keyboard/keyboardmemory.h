#pragma once

#include <QByteArray>
#include <vector>

// What a chain of POS keyboard modules remembers. A chain is the codes of its devices, one byte each, in their order.
namespace simulator {

// The main keyboard first, then its display and its key lock as far as it has them; no device twice.
bool isKeyboardChain(const QByteArray& chain);

// The 8192 bytes with which such a chain leaves the factory.
QByteArray factoryFlash(const QByteArray& chain);

// The blocks of eight bytes by which the modules know what they are. The main keyboard has one for itself, its display
// and its key lock, and answers at an address for each.
class Identities {
 public:
  explicit Identities(const QByteArray& chain);

  QByteArray chain() const;
  QByteArray* blockAt(int address);  // null where no module answers

 private:
  std::vector<QByteArray> blocks_;
};

}  // namespace simulator
