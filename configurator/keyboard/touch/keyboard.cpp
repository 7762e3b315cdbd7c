#include "configurator/keyboard/touch/keyboard.h"

#include "configurator/core/rules.h"
#include "configurator/keyboard/touch/functions.h"
#include "platform/numbers.h"

namespace configurator::touch {

int Keyboard::firstFreeSlot() const {
  for (int slot = 1; slot <= slotCount(); ++slot)
    if (key(slot).isEmpty() && !key(slot).downloadFailed)
      return slot;
  return NoFreeSlot;
}

void Keyboard::append(const Key& storedKey) {
  if (!storedKey.shortCode.isEmpty())
    highestShortCode =
        std::max<qint64>(highestShortCode, platform::roundToInt32(platform::parseNumber(storedKey.shortCode)));
  keys.push_back(storedKey);
}

// If a department has no text, for example because it could not be read, its keys keep their own text.
std::vector<int> Keyboard::updateDepartmentKeyTexts(const QStringList& departmentTexts) {
  std::vector<int> changedSlots;
  for (int slot = 1; slot <= slotCount(); ++slot) {
    Key& key = keys[slot];
    const qint64 number = platform::leadingInteger(key.code);
    if (key.kind() != keyKind::department || number <= 0)
      continue;
    const QString text = shortened(departmentTexts.value(number - 1), maxTextLength);
    if (!text.isEmpty() && std::exchange(key.text, text) != text)
      changedSlots.push_back(slot);
  }
  return changedSlots;
}

qint64 Keyboard::takeNewShortCode() {
  constexpr qint64 maxShortCode = 99999;
  if (highestShortCode < maxShortCode)
    return ++highestShortCode;
  qint64 code = 1;
  while (std::ranges::count(keys, code, &Key::shortCodeNumber) > 0)
    ++code;
  return code;
}

// Stores an edited key. If the function of the key has changed, the key's group is cleared, because the group belonged
// to the old function.
void Keyboard::setKey(int slot, Key editedKey) {
  if (editedKey.shortCodeNumber() == 0)
    editedKey.shortCode = QString::number(takeNewShortCode());
  if (!editedKey.hasSameFunctionAs(key(slot))) {
    editedKey.group.clear();
    editedKey.groupDescription.clear();
    updatePrinterFlag(editedKey.code);
  }
  keys.at(slot != 0 ? slot : firstFreeSlot()) = std::move(editedKey);
  isChanged = true;
}

void Keyboard::clearSlot(int slot) {
  updatePrinterFlag(key(slot).code);
  Key replacement = deletedKey();
  replacement.font = key(slot).font;
  keys.at(slot) = std::move(replacement);
  isChanged = true;
}

void Keyboard::move(int slot, int positionIndex) {
  keys.at(slot).position = QString::number(positionIndex + 1);
  isChanged = true;
}

void Keyboard::setAdditionalFunction(int keyIndex, const QString& function) {
  const QString oldFunction = std::exchange(additionalFunctions[keyIndex], function);
  if (!function.isEmpty()) {
    updatePrinterFlag(oldFunction);
    updatePrinterFlag(function);
  }
  isChanged = true;
}

void Keyboard::updatePrinterFlag(const QString& function) {
  if (function == QLatin1StringView(printerSwitch))
    printerFlag = QStringLiteral("1");
}

}  // namespace configurator::touch
