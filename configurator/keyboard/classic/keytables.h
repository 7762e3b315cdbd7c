#pragma once

#include <optional>
#include <vector>

#include "configurator/keyboard/classic/keyboards.h"

// The functions and permission levels of a keyboard's keys, while they are edited or transferred. A key can have a
// function on each of two layers, normal and shift. Its permission level tells who may use it.
namespace configurator::classic {

inline constexpr int maxFunctionOrParameter = 0xFF;  // functions and parameters have two hexadecimal digits
inline constexpr qsizetype encodedKeyLength = 4;

// What a key does on one layer.
struct Key {
  int function = 0;
  int parameter = 0;  // 0: none
  QChar state = u' ';
  QString text{};

  bool operator==(const Key& other) const { return function == other.function && parameter == other.parameter; }
};
using Keys = std::vector<Key>;

struct KeyData {
  ByLayer<Keys> keys{};
  ByLayer<QString> levels{};  // the permission level of each key, one character such as Supervisor

  bool operator==(const KeyData&) const = default;
};

// The keys and permission levels of a key group. Keys or levels that could not be read are empty, and can be neither
// edited nor saved nor sent.
struct KeyTable : KeyData {
  const KeyGroup* group;
  KeyData storedData{};  // the keys and levels in the file or on the register

  bool isChanged() const { return storedData != *this; }
  void markStored() { storedData = *this; }

  bool hasKeys() const { return !keys[Shift].empty(); }
  bool hasPermissionLevels() const { return !levels[Normal].isEmpty() && !levels[Shift].isEmpty(); }
  bool isLoaded() const { return group->hasProgrammableKeys() ? hasKeys() : hasPermissionLevels(); }
};
using KeyTables = std::vector<KeyTable>;

KeyTables emptyTables(const Keyboard& keyboard);

inline constexpr QChar Supervisor = u'0', Cashier = u'1', Operator = u'2', NotPermitted = u'3';

enum class KeyState { Enabled, Disabled, Hidden };
KeyState stateOf(const KeyTable& table, Layer layer, int index);

// Sets the state of each key. `states` has one character for each key, in the same order. If `states` is too short, the
// last keys keep their state.
void setStates(Keys& keys, const QString& states);

Key makeKey(int function, int parameter);

// The parameter and the function of a key in the form of the file and the register: "0C07" is parameter 12, function 7.
QString encodeKey(const Key& key);
QString encodeKeys(std::span<const Key> keys);
std::optional<Key> decodeKey(QStringView encodedKey);  // nullopt unless the text is four hexadecimal digits

}  // namespace configurator::classic
