#pragma once

#include <vector>

#include "configurator/keyboard/touch/key.h"

namespace configurator::touch {

// All keys of a touch register while the user works on them. Slots count from 1; slot 0 stays empty and stands for "no
// key".
struct Keyboard {
  static constexpr int MaxKeyCount = 1100;
  static constexpr int NoFreeSlot = -1;

  std::vector<Key> keys{Key()};
  QStringList additionalFunctions;  // of each additional key; empty: the key has no function
  int maxTextLength = 0;            // of a key's text
  bool hasFonts = false;

  // A flag of the configuration, "0" or "1". What the register uses it for is not known. The flag becomes "1" when a
  // key gets the function printerSwitch, and in some cases when a key loses this function. The flag is neither read
  // nor saved if the program runs in Italian or edits a pen drive.
  QString printerFlag = QStringLiteral("1");
  QString storedPrinterFlag = printerFlag;

  // The highest short code that any key has had since the keyboard was read. setKey() gives the next number to a
  // key without a short code. Once 99999 is taken, such a key gets the lowest free number.
  qint64 highestShortCode = 0;
  bool isChanged = false;

  int slotCount() const { return static_cast<int>(keys.size()) - 1; }
  const Key& key(int slot) const { return keys.at(static_cast<std::size_t>(slot)); }
  int firstFreeSlot() const;

  void append(const Key& storedKey);  // throws TypeMismatch if the short code is not a number
  // Copies the texts of the departments to their keys. Returns the slots of the keys whose text has changed.
  std::vector<int> updateDepartmentKeyTexts(const QStringList& departmentTexts);

  void setKey(int slot, Key editedKey);  // slot 0: a new key; the table must have a free slot
  void clearSlot(int slot);
  void move(int slot, int positionIndex);
  void setAdditionalFunction(int keyIndex, const QString& function);

 private:
  qint64 takeNewShortCode();
  void updatePrinterFlag(const QString& function);  // sets the flag if the function is printerSwitch
};

}  // namespace configurator::touch
