#include "configurator/keyboard/touch/storage.h"

#include "configurator/core/rules.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/errors.h"

namespace configurator::touch {

Keyboard KeyboardStorage::read() const {
  const Format format = formatFromFile(session_, touchKeys);
  if (format.counts.front() > Keyboard::MaxKeyCount)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  Keyboard keyboard;
  keyboard.maxTextLength = maxKeyTextLength(touchKeys, format);
  for (const QStringList& storedTexts : readKeys(format.counts.front())) {
    Key key = keyOf(storedTexts);
    key.text = shortened(key.text, keyboard.maxTextLength);
    keyboard.append(key);
  }
  readOptions(keyboard);
  return keyboard;
}

std::map<int, QStringList> KeyboardStorage::changedKeys(const Keyboard& keyboard, bool sizeIncludesFont) const {
  std::map<int, QStringList> changes;
  for (int slot = 0; const QStringList& storedTexts : readKeys(keyboard.slotCount()))
    if (const QStringList texts = textsToStore(keyboard.key(++slot), storedTexts, sizeIncludesFont);
        texts != storedTexts)
      changes[slot] = texts;
  return changes;
}

std::unique_ptr<KeyboardStorage> keyboardStorage(Session& session) {
  return session.isOnPenDrive() ? penDriveStorage(session) : fileStorage(session);
}

int slotCount(const Session& session) {
  return formatFromFile(session, touchKeys).counts.front();
}

}  // namespace configurator::touch
