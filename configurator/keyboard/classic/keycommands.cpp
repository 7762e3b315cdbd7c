#include "configurator/keyboard/classic/keycommands.h"

#include "common/fields.h"
#include "configurator/core/asking.h"
#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "platform/ansi.h"

namespace configurator::classic {
namespace {

using devices::Answer;

constexpr int layoutParameterId = 195;

enum class Operation { Write = 5, Read = 6 };

int layerNumber(Layer layer) {
  return layer == Normal ? 1 : 2;
}

void throwUnlessSuccess(ResultCode code) {
  if (code != 0)
    throw CallFailed{code};
}

common::Command permissionLevelsCommand(Operation operation, const KeyGroup& group, Layer layer) {
  return common::Command("1091")
      .add(int(operation))
      .add(layerNumber(layer))
      .add(group.registerAccess.firstKey)
      .add(group.keyCount);
}

}  // namespace

ResultCode KeyCommands::callRegister(const std::function<ResultCode()>& call) const {
  if (purpose_ == Purpose::Transfer)
    return askRegister(session_, call);
  const int code = call();
  if (answerKind(code) == AnswerKind::Silent)
    throw CallFailed{code};
  return code;
}

devices::ParameterControl& KeyCommands::parameters() const {
  return session_.link().parameters;
}

ResultCode KeyCommands::probeKeyGroup(const KeyGroup& group) const {
  const int blockNumber = group.registerAccess.blockNumber;
  return blockNumber == 0 ? 0 : callRegister([&] { return parameters().probeKeyBlock(blockNumber); });
}

QString KeyCommands::readKeyStates(const KeyGroup& group, Layer layer) const {
  QByteArray states;
  if (group.canHaveDisabledKeys())
    throwUnlessSuccess(callRegister([&] {
      return parameters().readEnabledKeys(layerNumber(layer), group.registerAccess.firstKey, group.keyCount, states);
    }));
  return platform::fromAnsi(states);
}

Keys KeyCommands::readFunctions(const KeyGroup& group, Layer layer, int keysPerCall) const {
  Keys keys;
  for (int firstKey = group.registerAccess.firstKey; std::ssize(keys) < group.keyCount; firstKey += keysPerCall) {
    QByteArray encodedKeys;
    throwUnlessSuccess(callRegister(
        [&] { return parameters().readKeyFunctions(layerNumber(layer), firstKey, keysPerCall, encodedKeys); }));
    for (int index = 0; index < keysPerCall; ++index) {
      const std::optional<Key> key =
          decodeKey(platform::fromAnsi(encodedKeys.mid(index * encodedKeyLength, encodedKeyLength)));
      // An unreadable key must not be taken for a key without a function. Otherwise, sending the keys back would erase
      // the function that this key has on the register.
      if (!key)
        throw CallFailed{Answer::TimedOut};
      keys.push_back(*key);
    }
  }
  return keys;
}

ResultCode KeyCommands::readPermissionLevels(const KeyGroup& group, Layer layer, QString& levels) const {
  constexpr int levelField = 6;
  return callRegister([&] {
    const Answer answer = session_.link().channel.exchange(permissionLevelsCommand(Operation::Read, group, layer));
    levels = answer.isSuccess() ? answer[levelField] : QString();
    return answer.code();
  });
}

ResultCode KeyCommands::sendKeys(const KeyTable& table, Layer layer, int firstIndex, int count) const {
  const QByteArray encodedKeys = platform::toAnsi(encodeKeys(std::span(table.keys[layer]).subspan(firstIndex, count)));
  const int firstKey = table.group->registerAccess.firstKey + firstIndex;
  return callRegister([&] { return parameters().sendKeys(layerNumber(layer), firstKey, count, encodedKeys); });
}

ResultCode KeyCommands::sendPermissionLevels(const KeyGroup& group, Layer layer, const QString& levels,
                                             const char* routine) const {
  return callRegister([&] {
    const int code =
        session_.link().channel.exchange(permissionLevelsCommand(Operation::Write, group, layer).add(levels)).code();
    if (code != 0)
      session_.log.trace(session_.texts.trimmed(words::levelsRefused) + (layer == Normal ? " (N) (" : " (S) (") +
                         routine + ").");
    return code;
  });
}

QString KeyCommands::readLayoutCode() const {
  QString layoutCode;
  callRegister([&] { return parameters().readNumber(layoutParameterId, layoutCode); });
  return layoutCode;
}

ResultCode KeyCommands::sendLayoutCode(qint64 layoutCode) const {
  return callRegister([&] {
    return parameters().sendValue(devices::ParameterControl::Kind::Number, layoutParameterId,
                                  QString::number(layoutCode));
  });
}

}  // namespace configurator::classic
