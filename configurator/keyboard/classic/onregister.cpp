#include "configurator/keyboard/classic/onregister.h"

#include <QScopeGuard>
#include <algorithm>

#include "configurator/core/link.h"
#include "configurator/core/messages.h"
#include "configurator/core/resultcode.h"
#include "configurator/keyboard/classic/keycalls.h"

namespace configurator::classic {
namespace {

constexpr auto keysRefused = Text{767};
constexpr auto tableRefused = Text{1076};

KeyCalls calls(Session& session) {
  return {session, KeyCalls::For::Editor};
}

void loadKeys(Session& session, KeyTable& table) {
  const KeyGroup& group = *table.group;
  if (!group.hasFunctions() || (calls(session).selectTable(group) != 0 && group.onRegister.optional))
    return;
  ByLayer<Keys> keys;
  for (const Layer layer : group.layers()) {
    const QString states = calls(session).readStates(group, layer);
    keys[layer] = calls(session).readFunctions(group, layer, group.onRegister.block);
    setStates(keys[layer], states);
  }
  table.keys = std::move(keys);
}

bool loadLevels(Session& session, KeyTable& table) {
  const KeyGroup& group = *table.group;
  for (const Layer layer : bothLayers) {
    if (layer == Normal || group.onRegister.selectedForEachLevelRead)
      calls(session).selectTable(group);
    const std::optional<QString> levels = calls(session).readLevels(group, layer);
    if (!levels)
      return false;
    table.levels[layer] = *levels;
  }
  return true;
}

bool sameKeys(const KeyTable& table, Layer layer, int first, int count) {
  const Keys& stored = table.stored.keys[layer];
  return stored.size() == table.keys[layer].size() &&
         std::ranges::equal(std::span(table.keys[layer]).subspan(first, count),
                            std::span(stored).subspan(first, count));
}

// Sends the keys that have changed, in blocks. If the register refuses a block, the others are sent all the same.
void sendKeys(Session& session, KeyTable& table, Sending& sending) {
  const KeyGroup& group = *table.group;
  const KeyGroup::Sender& sender = group.sender;
  const int block = group.onRegister.block;
  QString results;
  for (const Layer layer : group.layers()) {
    for (int first = 0; first < group.keyCount; first += block) {
      if (sameKeys(table, layer, first, block))
        continue;
      const int code = calls(session).writeKeys(table, layer, first, block);
      if (code == 0)
        std::copy_n(table.keys[layer].begin() + first, block, table.stored.keys[layer].begin() + first);
      const bool isLast = layer == Shift && first + block == group.keyCount;
      if (const char* form = isLast && sender.lastResult != nullptr ? sender.lastResult : sender.results[layer])
        results += QString(form).arg(code);
      sending.accepted &= code == 0;
    }
  }
  if (!sending.accepted && !results.isEmpty())
    sending.refusedKeys = session.texts[keysRefused] + results;
}

void sendLevels(Session& session, KeyTable& table, Sending& sending) {
  const KeyGroup& group = *table.group;
  QString refusals;
  bool isSelected = false;
  for (const Layer layer : bothLayers) {
    if (table.levels[layer] == table.stored.levels[layer])
      continue;
    if (!std::exchange(isSelected, true) || group.onRegister.selectedForEachLevelWrite)
      calls(session).selectTable(group);
    if (const int code = calls(session).writeLevels(group, layer, table.levels[layer], group.sender.handler); code == 0)
      table.stored.levels[layer] = table.levels[layer];
    else
      refusals += '\n' + session.texts.trimmed(layerNames[layer]) + " : " + QString::number(code);
  }
  if (!refusals.isEmpty())
    sending.failure = session.texts.trimmed(words::levelsRefused) + refusals;
}

void send(Session& session, KeyTable& table, Sending& sending) {
  const KeyGroup& group = *table.group;
  if (table.keys != table.stored.keys) {
    if (const int code = calls(session).selectTable(group); code != 0 && group.onRegister.optional) {
      session.log.trace(session.texts.trimmed(tableRefused) + QString::number(code));
      sending.failure = session.texts[tableRefused] + QString::number(code);
      return;
    }
    sendKeys(session, table, sending);
  }
  if (table.hasLevels())
    sendLevels(session, table, sending);
}

}  // namespace

QString readFromRegister(Session& session, const Keyboard& keyboard, KeyTables& tables) {
  const auto markStored = qScopeGuard([&tables] { std::ranges::for_each(tables, &KeyTable::markStored); });
  try {
    for (KeyTable& table : tables)
      loadKeys(session, table);
    for (KeyTable& table : tables)
      if (!keyboard.has(Keyboard::Levels) || !loadLevels(session, table))
        break;
    return {};
  } catch (const CallFailed& failure) {
    return codeText(session, words::keysNotRead, failure.code);
  }
}

Sending sendToRegister(Session& session, KeyTable& table) {
  Sending sending;
  Text headline = words::notSent;
  try {
    if (const int code = session.link().beginSending(); code != 0)
      throw CallFailed{code};
    headline = notConfirmed;
    send(session, table, sending);
  } catch (const CallFailed& failure) {
    sending.failure = codeText(session, isUnconfirmed(failure.code) ? headline : words::notSent, failure.code);
  }
  sending.accepted &= sending.failure.isEmpty();
  return sending;
}

}  // namespace configurator::classic
