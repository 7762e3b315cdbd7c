#include "configurator/keyboard/classic/registerkeys.h"

#include <QScopeGuard>
#include <algorithm>

#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/keyboard/classic/keycommands.h"

namespace configurator::classic {
namespace {

constexpr auto keysRefused = Text{767};
constexpr auto accessoryUnavailable = Text{1076};

KeyCommands keyCommands(Session& session) {
  return {session, KeyCommands::Purpose::Editor};
}

void readKeys(Session& session, KeyTable& table) {
  const KeyGroup& group = *table.group;
  if (!group.hasProgrammableKeys() ||
      (keyCommands(session).probeKeyGroup(group) != 0 && group.registerAccess.isOptional))
    return;
  ByLayer<Keys> keys;
  for (const Layer layer : group.editableLayers()) {
    const QString states = keyCommands(session).readKeyStates(group, layer);
    keys[layer] = keyCommands(session).readFunctions(group, layer, group.registerAccess.keysPerCall);
    setStates(keys[layer], states);
  }
  table.keys = std::move(keys);
}

void readPermissionLevels(Session& session, KeyTable& table) {
  const KeyGroup& group = *table.group;
  for (const Layer layer : bothLayers) {
    if (layer == Normal || group.registerAccess.probesEachLayerOnRead)
      keyCommands(session).probeKeyGroup(group);
    if (keyCommands(session).readPermissionLevels(group, layer, table.levels[layer]) != 0)
      return;
  }
}

bool areKeysUnchanged(const KeyTable& table, Layer layer, int firstIndex, int count) {
  const Keys& storedKeys = table.storedData.keys[layer];
  return storedKeys.size() == table.keys[layer].size() &&
         std::ranges::equal(std::span(table.keys[layer]).subspan(firstIndex, count),
                            std::span(storedKeys).subspan(firstIndex, count));
}

// Sends the keys in blocks, but only those blocks in which a key has changed. If the register refuses a block, the
// others are sent all the same.
void sendChangedBlocks(Session& session, KeyTable& table, SendResult& result) {
  const KeyGroup& group = *table.group;
  const KeyGroup::SendingFeedback& feedback = group.sendingFeedback;
  const int keysPerCall = group.registerAccess.keysPerCall;
  QString codeList;
  for (const Layer layer : group.editableLayers()) {
    for (int firstIndex = 0; firstIndex < group.keyCount; firstIndex += keysPerCall) {
      if (areKeysUnchanged(table, layer, firstIndex, keysPerCall))
        continue;
      const int code = keyCommands(session).sendKeys(table, layer, firstIndex, keysPerCall);
      if (code == 0)
        std::copy_n(table.keys[layer].begin() + firstIndex, keysPerCall,
                    table.storedData.keys[layer].begin() + firstIndex);
      const bool isLastBlock = layer == Shift && firstIndex + keysPerCall == group.keyCount;
      if (const char* resultText =
              isLastBlock && feedback.lastResultText != nullptr ? feedback.lastResultText : feedback.resultTexts[layer])
        codeList += QString(resultText).arg(code);
      result.isAccepted &= code == 0;
    }
  }
  if (!result.isAccepted && !codeList.isEmpty())
    result.refusedKeysText = session.texts[keysRefused] + codeList;
}

void sendChangedPermissionLevels(Session& session, KeyTable& table, SendResult& result) {
  const KeyGroup& group = *table.group;
  QString refusals;
  bool isProbed = false;
  for (const Layer layer : bothLayers) {
    if (table.levels[layer] == table.storedData.levels[layer])
      continue;
    if (!std::exchange(isProbed, true) || group.registerAccess.probesEachLayerOnWrite)
      keyCommands(session).probeKeyGroup(group);
    if (const int code = keyCommands(session).sendPermissionLevels(group, layer, table.levels[layer],
                                                                   group.sendingFeedback.routineName);
        code == 0)
      table.storedData.levels[layer] = table.levels[layer];
    else
      refusals += '\n' + session.texts.trimmed(layerNames[layer]) + " : " + QString::number(code);
  }
  if (!refusals.isEmpty())
    result.failure = session.texts.trimmed(words::levelsRefused) + refusals;
}

void sendChanges(Session& session, KeyTable& table, SendResult& result) {
  const KeyGroup& group = *table.group;
  if (table.keys != table.storedData.keys) {
    if (const int code = keyCommands(session).probeKeyGroup(group); code != 0 && group.registerAccess.isOptional) {
      session.log.trace(session.texts.trimmed(accessoryUnavailable) + QString::number(code));
      result.failure = session.texts[accessoryUnavailable] + QString::number(code);
      return;
    }
    sendChangedBlocks(session, table, result);
  }
  if (table.hasPermissionLevels())
    sendChangedPermissionLevels(session, table, result);
}

}  // namespace

QString readFromRegister(Session& session, const Keyboard& keyboard, KeyTables& tables) {
  const auto guard = qScopeGuard([&tables] { std::ranges::for_each(tables, &KeyTable::markStored); });
  try {
    for (KeyTable& table : tables)
      readKeys(session, table);
    if (keyboard.has(Keyboard::Levels))
      for (KeyTable& table : tables)
        readPermissionLevels(session, table);
    return {};
  } catch (const CallFailed& failure) {
    return resultText(session, words::keysNotRead, failure.code);
  }
}

SendResult sendChangesToRegister(Session& session, KeyTable& table) {
  SendResult result;
  Text headline = words::notSent;
  try {
    if (const int code = session.link().checkBeforeSending(); code != 0)
      throw CallFailed{code};
    headline = notConfirmed;
    sendChanges(session, table, result);
  } catch (const CallFailed& failure) {
    result.failure = resultText(session, isUnconfirmed(failure.code) ? headline : words::notSent, failure.code);
  }
  result.isAccepted &= result.failure.isEmpty();
  return result;
}

}  // namespace configurator::classic
