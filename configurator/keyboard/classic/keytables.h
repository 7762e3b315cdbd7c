#pragma once

#include <optional>
#include <vector>

#include "configurator/keyboard/classic/keyboards.h"

// The key map that is being edited or moved.
namespace configurator::classic {

inline constexpr int largestStored = 0xFF;  // functions and parameters have two hexadecimal digits
inline constexpr qsizetype itemLength = 4;

// A key on one layer.
struct Key {
  int function = 0;
  int parameter = 0;  // 0: none
  QChar state = u' ';
  QString text{};

  bool operator==(const Key& other) const { return function == other.function && parameter == other.parameter; }
};
using Keys = std::vector<Key>;

struct KeyMap {
  ByLayer<Keys> keys{};
  ByLayer<QString> levels{};  // a character for each key

  bool operator==(const KeyMap&) const = default;
};

// What was not loaded is empty, and can be neither edited nor saved nor sent.
struct KeyTable : KeyMap {
  const KeyGroup* group;
  KeyMap stored{};  // as the file or the register has it

  bool isChanged() const { return stored != *this; }
  void markStored() { stored = *this; }

  bool hasKeys() const { return !keys[Shift].empty(); }
  bool hasLevels() const { return !levels[Normal].isEmpty() && !levels[Shift].isEmpty(); }
  bool isLoaded() const { return group->hasFunctions() ? hasKeys() : hasLevels(); }
};
using KeyTables = std::vector<KeyTable>;

KeyTables emptyTables(const Keyboard& keyboard);

// The levels, as their characters.
inline constexpr QChar Supervisor = u'0', Cashier = u'1', Operator = u'2', NotPermitted = u'3';

enum class KeyState { Enabled, Disabled, Hidden };
KeyState stateOf(const KeyTable& table, Layer layer, int index);

void setStates(Keys& keys, const QString& states);  // a character each, as far as they go

Key keyWith(int function, int parameter);

// Parameter and function as file and register carry them: "0C07".
QString itemOf(const Key& key);
QString itemsOf(std::span<const Key> keys);
std::optional<Key> keyFrom(QStringView item);  // none unless it is four hexadecimal digits

}  // namespace configurator::classic
