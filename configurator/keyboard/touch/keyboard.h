#pragma once

#include <vector>

#include "configurator/keyboard/touch/key.h"

namespace configurator::touch {

// All keys of a touch register while the user works on them. Slots count from 1; slot 0 stays empty and stands for "no
// key".
struct Keyboard {
  static constexpr int MostKeys = 1100;
  static constexpr int NoFreeSlot = -1;

  std::vector<Key> keys{Key()};
  QStringList additionalFunctions;  // of the additional keys; empty: no function
  int textLength = 0;               // of a key's text
  bool hasFonts = false;

  // The register's flag that lets its printer be switched off. Only registers abroad have it.
  QString printerFlag = QStringLiteral("1");
  QString storedPrinterFlag = printerFlag;

  qint64 lastShortCode = 0;  // never goes down, so that no code is given twice while there are others
  bool isChanged = false;

  int keyCount() const { return static_cast<int>(keys.size()) - 1; }
  const Key& key(int slot) const { return keys.at(static_cast<std::size_t>(slot)); }
  int firstFreeSlot() const;  // one that the register refused to tell may hold a key, and comes last

  void append(const Key& stored);  // TypeMismatch for a short code that is no number
  std::vector<int> takeDepartmentTexts(const QStringList& departments);  // the slots whose text was another

  void apply(int slot, Key edited);  // slot 0: a new key, for which the table has room
  void remove(int slot);
  void move(int slot, int position);
  void assign(int additionalKey, const QString& function);

 private:
  qint64 newShortCode();
  void enablePrinterSwitchFor(const QString& function);
};

}  // namespace configurator::touch
