#pragma once

#include <map>
#include <memory>

#include "configurator/core/session.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/keyboard/touch/keyboard.h"

namespace configurator::touch {

// How the screen of the register looks: which of its two keyboards it shows, and in which theme. nullopt: the register
// refused to report it in the download, or it is not to be saved.
struct Appearance {
  static constexpr int IndirectAccess = 0;
  static constexpr int Generic = 14;  // the value that is written; any value but 0 is read as generic

  static constexpr touchPreamble::StoredParameter keyboardSetting = touchPreamble::keyboardKind;
  static constexpr touchPreamble::StoredParameter themeSetting = touchPreamble::keyboardTheme;

  std::optional<int> keyboardKind{};
  std::optional<int> theme{};
};

// Reads and saves the keyboard of the open configuration, which may be on a pen drive. Functions that fail throw
// RunTimeError and have changed no file.
class KeyboardStorage {
 public:
  virtual ~KeyboardStorage() = default;

  Keyboard read() const;
  virtual void save(const Keyboard& keyboard) = 0;  // leaves unchanged keys as they are stored
  // Saves only the texts of the keys in `changedSlots`.
  virtual void saveTexts(const Keyboard& keyboard, const std::vector<int>& changedSlots) = 0;

  virtual Appearance readAppearance() const = 0;
  virtual void saveAppearance(const Appearance& appearance) = 0;

 protected:
  explicit KeyboardStorage(Session& session) : session_(session) {}
  virtual std::vector<QStringList> readKeys(int count) const = 0;
  // Returns the keys that differ from the stored ones, by slot. Each key is given as the list of texts to store.
  std::map<int, QStringList> changedKeys(const Keyboard& keyboard, bool sizeIncludesFont = true) const;
  // Reads the additional keys, the fonts, the printer's flag, and which slots the download did not get.
  virtual void readOptions(Keyboard& keyboard) const = 0;

  Session& session_;
};

std::unique_ptr<KeyboardStorage> fileStorage(Session& session);
std::unique_ptr<KeyboardStorage> penDriveStorage(Session& session);
// Returns the storage of the pen drive if the session works on one, otherwise that of the data files.
std::unique_ptr<KeyboardStorage> keyboardStorage(Session& session);

int slotCount(const Session& session);  // number of slots in the register's key table

}  // namespace configurator::touch
