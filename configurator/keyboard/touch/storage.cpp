#include "configurator/keyboard/touch/storage.h"

#include "configurator/core/rules.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/errors.h"

namespace configurator::touch {

Keyboard KeyboardStorage::read() const {
  const Format format = fileFormat(session_, touchKeys);
  if (format.counts.front() > Keyboard::MostKeys)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
  Keyboard keyboard;
  keyboard.textLength = maxKeyTextLength(touchKeys, format);
  for (const QStringList& stored : readKeys(format.counts.front())) {
    Key key = keyOf(stored);
    key.text = shortened(key.text, keyboard.textLength);
    keyboard.append(key);
  }
  readAdditionalKeysAndOptions(keyboard);
  return keyboard;
}

std::map<int, QStringList> KeyboardStorage::changedKeys(const Keyboard& keyboard, bool withFonts) const {
  std::map<int, QStringList> changed;
  for (int slot = 0; const QStringList& stored : readKeys(keyboard.slotCount()))
    if (const QStringList texts = textsToStore(keyboard.key(++slot), stored, withFonts); texts != stored)
      changed[slot] = texts;
  return changed;
}

std::unique_ptr<KeyboardStorage> keyboardStorage(Session& session) {
  return session.onPenDrive() ? penDriveStorage(session) : fileStorage(session);
}

int slotCount(const Session& session) {
  return fileFormat(session, touchKeys).counts.front();
}

}  // namespace configurator::touch
