#pragma once

#include <map>
#include <memory>

#include "configurator/core/session.h"
#include "configurator/databases/descriptions/keys.h"
#include "configurator/keyboard/touch/keyboard.h"

namespace configurator::touch {

// Which of its two keyboards the register shows, and in what colours.
struct Appearance {
  static constexpr int IndirectAccess = 0;
  static constexpr int Generic = 14;  // as it is written; all but 0 read so

  static constexpr touchPreamble::StoredParameter kindSetting = touchPreamble::keyboardKind;
  static constexpr touchPreamble::StoredParameter themeSetting = touchPreamble::keyboardTheme;

  int kind = IndirectAccess;
  int theme = 0;
};

// Where the open configuration keeps its keyboard. What fails throws RunTimeError, and has changed no file.
class KeyboardStorage {
 public:
  virtual ~KeyboardStorage() = default;

  Keyboard read() const;
  virtual void save(const Keyboard& keyboard) = 0;  // only what is no longer as it is stored
  // Only the texts of these slots, where the storage does not leave that to the next save.
  virtual void repairTexts(const Keyboard& keyboard, const std::vector<int>& changed) = 0;

  virtual Appearance readAppearance() const = 0;
  virtual void saveAppearance(const Appearance& appearance) = 0;

 protected:
  explicit KeyboardStorage(Session& session) : session_(session) {}
  virtual std::vector<QStringList> readKeys(int count) const = 0;
  std::map<int, QStringList> changedKeys(const Keyboard& keyboard, bool withFonts = true) const;  // by slot
  virtual void readSettings(Keyboard& keyboard) const = 0;  // additional keys, fonts, the printer's flag

  Session& session_;
};

std::unique_ptr<KeyboardStorage> fileStorage(Session& session);
std::unique_ptr<KeyboardStorage> penDriveStorage(Session& session);
std::unique_ptr<KeyboardStorage> storageOf(Session& session);  // the one of these that it works on

int keyCount(const Session& session);  // the slots of the register's table

}  // namespace configurator::touch
