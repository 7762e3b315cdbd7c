#include "configurator/keyboard/classic/keycalls.h"

#include "common/fields.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "platform/ansi.h"

namespace configurator::classic {
namespace {

using devices::Answer;

constexpr int layoutNumber = 195;

enum class LevelOperation { Write = 5, Read = 6 };

int numberOf(Layer layer) {
  return layer == Normal ? 1 : 2;
}

void require(int code) {
  if (code != 0)
    throw CallFailed{code};
}

common::Command levelCommand(LevelOperation operation, const KeyGroup& group, Layer layer) {
  return common::Command("1091")
      .add(int(operation))
      .add(numberOf(layer))
      .add(group.onRegister.firstKey)
      .add(group.keyCount);
}

}  // namespace

int KeyCalls::answered(const std::function<int()>& call) const {
  if (purpose_ == For::Transfer)
    return insist(session_, call);
  const int code = call();
  if (heard(code) == Heard::Nothing)
    throw CallFailed{code};
  return code;
}

devices::ParameterControl& KeyCalls::parameters() const {
  return session_.link().parameters;
}

int KeyCalls::selectTable(const KeyGroup& group) const {
  const int table = group.onRegister.table;
  return table == 0 ? 0 : answered([&] { return parameters().queryKeys(table); });
}

QString KeyCalls::readStates(const KeyGroup& group, Layer layer) const {
  QByteArray states;
  if (group.hasStates())
    require(answered([&] {
      return parameters().readEnabledKeys(numberOf(layer), group.onRegister.firstKey, group.keyCount, states);
    }));
  return platform::fromAnsi(states);
}

Keys KeyCalls::readFunctions(const KeyGroup& group, Layer layer, int block) const {
  Keys keys;
  for (int first = group.onRegister.firstKey; std::ssize(keys) < group.keyCount; first += block) {
    QByteArray items;
    require(answered([&] { return parameters().readKeyFunctions(numberOf(layer), first, block, items); }));
    for (int index = 0; index < block; ++index) {
      const std::optional<Key> key = keyFrom(platform::fromAnsi(items.mid(index * itemLength, itemLength)));
      // An unreadable key must not be taken for a key without a function. Otherwise, sending the keys back would erase
      // the function that this key has on the register.
      if (!key)
        throw CallFailed{Answer::TimedOut};
      keys.push_back(*key);
    }
  }
  return keys;
}

std::optional<QString> KeyCalls::readLevels(const KeyGroup& group, Layer layer) const {
  constexpr int levelField = 6;
  Answer answer;
  answered([&] {
    answer = session_.link().channel.exchange(levelCommand(LevelOperation::Read, group, layer));
    return answer.code();
  });
  return answer.done() ? std::optional(answer[levelField]) : std::nullopt;
}

int KeyCalls::writeKeys(const KeyTable& table, Layer layer, int firstIndex, int count) const {
  const QByteArray items = platform::toAnsi(itemsOf(std::span(table.keys[layer]).subspan(firstIndex, count)));
  const int firstKey = table.group->onRegister.firstKey + firstIndex;
  return answered([&] { return parameters().writeKeys(numberOf(layer), firstKey, count, items); });
}

int KeyCalls::writeLevels(const KeyGroup& group, Layer layer, const QString& levels, const char* routine) const {
  return answered([&] {
    const int code =
        session_.link().channel.exchange(levelCommand(LevelOperation::Write, group, layer).add(levels)).code();
    if (code != 0)
      session_.log.trace(session_.texts.trimmed(words::levelsRefused) + (layer == Normal ? " (N) (" : " (S) (") +
                         routine + ").");
    return code;
  });
}

QString KeyCalls::readLayoutCode() const {
  QString layout;
  answered([&] { return parameters().readNumber(layoutNumber, layout); });
  return layout;
}

void KeyCalls::writeLayoutCode(qint64 layout) const {
  answered([&] {
    return parameters().writeValue(devices::ParameterControl::Kind::Number, layoutNumber, QString::number(layout));
  });
}

}  // namespace configurator::classic
