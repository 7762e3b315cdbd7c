#include "configurator/keyboard/classic/keytables.h"

#include <algorithm>

#include "configurator/shell/keycaptions.h"
#include "platform/numbers.h"

namespace configurator::classic {
namespace {

QString twoHexDigits(int value) {
  return platform::upperHex(quint8(value), 2);
}

bool isHexDigit(QChar character) {
  return QStringView(u"0123456789ABCDEFabcdef").contains(character);
}

}  // namespace

KeyTables emptyTables(const Keyboard& keyboard) {
  KeyTables tables;
  for (const KeyGroup* group : keyboard.groups)
    tables.push_back({{}, group});
  return tables;
}

KeyState stateOf(const KeyTable& table, Layer layer, int index) {
  if (!table.hasKeys())
    return KeyState::Disabled;
  const QChar state = table.keys[layer][index].state;
  if (!table.group->canHaveDisabledKeys() || state == u'1')
    return KeyState::Enabled;
  if (state != u'0')
    return KeyState::Hidden;
  return std::ranges::count(table.group->grid.alwaysEnabledKeys, index) != 0 ? KeyState::Enabled : KeyState::Disabled;
}

void setStates(Keys& keys, const QString& states) {
  for (qsizetype index = 0; index < std::min(states.size(), qsizetype(keys.size())); ++index)
    keys[index].state = states[index];
}

Key makeKey(int function, int parameter) {
  const QString number = parameter == 0 ? QString() : QString::number(parameter);
  return {.function = function, .parameter = parameter, .text = keyCaption(function) + number};
}

QString encodeKey(const Key& key) {
  return twoHexDigits(key.parameter) + twoHexDigits(key.function);
}

QString encodeKeys(std::span<const Key> keys) {
  QString encodedKeys;
  for (const Key& key : keys)
    encodedKeys += encodeKey(key);
  return encodedKeys;
}

std::optional<Key> decodeKey(QStringView encodedKey) {
  if (encodedKey.size() != encodedKeyLength || !std::ranges::all_of(encodedKey, isHexDigit))
    return {};
  return makeKey(int(platform::leadingHex(encodedKey.last(2))), int(platform::leadingHex(encodedKey.first(2))));
}

}  // namespace configurator::classic
