#include "configurator/keyboard/classic/keyrecords.h"

#include <algorithm>

#include "platform/errors.h"

namespace configurator::classic {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr int recordLength = 10;
constexpr int firstKeyRecord = 9;
constexpr ByLayer<qsizetype> keyOffsets{0, 5};  // where the encoded key begins; its state follows it

[[noreturn]] void throwIncomplete() {
  throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

QString textOf(const RecordFile& file, int recordNumber) {
  return file.record(recordNumber, recordLength).paddedText(0, recordLength);
}

void writeText(RecordFile& file, int recordNumber, qsizetype offset, qsizetype width, const QString& text) {
  Record record = file.record(recordNumber, recordLength);
  record.setText(offset, width, text);
  file.setRecord(recordNumber, record);
}

int levelRecordCount(const KeyGroup& group) {
  return (group.keyCount + recordLength - 1) / recordLength;
}

int countFilledRecords(const RecordFile& file, int firstRecord, int count) {
  int filledCount = 0;
  for (int recordNumber = firstRecord; recordNumber < firstRecord + count; ++recordNumber)
    filledCount +=
        std::ranges::any_of(textOf(file, recordNumber), [](QChar character) { return character.isDigit(); }) ? 1 : 0;
  return filledCount;
}

bool isTruncated(const RecordFile& file, int firstRecord, int lastRecord) {
  return file.sizeInBytes() > (firstRecord - 1) * recordLength && file.sizeInBytes() < lastRecord * recordLength;
}

Keys readKeys(const RecordFile& file, const KeyGroup& group, Layer layer) {
  Keys keys;
  for (int index = 0; index < group.keyCount; ++index) {
    const QString record = textOf(file, group.fileLayout.firstRecord + index);
    std::optional<Key> key = decodeKey(record.mid(keyOffsets[layer], encodedKeyLength));
    if (!key)
      throwIncomplete();
    key->state = record[keyOffsets[layer] + encodedKeyLength];
    keys.push_back(*key);
  }
  return keys;
}

ByLayer<QString> readPermissionLevels(const RecordFile& file, const KeyGroup& group) {
  const ByLayer<int>& firstRecords = group.fileLayout.firstLevelRecord;
  const int count = levelRecordCount(group);
  if (isTruncated(file, firstRecords[Normal], firstRecords[Shift] + count - 1))
    throwIncomplete();
  ByLayer<QString> levels;
  for (const Layer layer : bothLayers) {
    if (countFilledRecords(file, firstRecords[layer], count) < count)
      return {};
    for (int recordNumber = firstRecords[layer]; recordNumber < firstRecords[layer] + count; ++recordNumber)
      levels[layer] += textOf(file, recordNumber);
    levels[layer].truncate(group.keyCount);
  }
  return levels;
}

}  // namespace

KeyTables readTables(const RecordFile& file, const Keyboard& keyboard) {
  if (file.sizeInBytes() % recordLength != 0 ||
      file.sizeInBytes() < (firstKeyRecord - 1 + keyboard.keyRecordCount) * recordLength)
    throwIncomplete();
  KeyTables tables = emptyTables(keyboard);
  for (KeyTable& table : tables) {
    const KeyGroup& group = *table.group;
    if (!group.registerAccess.isOptional || countFilledRecords(file, group.fileLayout.firstRecord, group.keyCount) > 0)
      for (const Layer layer : group.editableLayers())
        table.keys[layer] = readKeys(file, group, layer);
    if (keyboard.has(Keyboard::Levels))
      table.levels = readPermissionLevels(file, group);
  }
  return tables;
}

void fillWithBlankKeys(RecordFile& file, const Keyboard& keyboard) {
  const QString blankKey = encodeKey({}) + ' ';
  for (int index = 0; index < keyboard.keyRecordCount; ++index)
    writeText(file, firstKeyRecord + index, 0, recordLength, blankKey + blankKey);
}

void writeTable(RecordFile& file, const KeyTable& table) {
  const KeyGroup& group = *table.group;
  for (const Layer layer : bothLayers) {
    int recordNumber = group.fileLayout.firstRecord;
    for (const Key& key : table.keys[layer])
      writeText(file, recordNumber++, keyOffsets[layer], encodedKeyLength + (group.canHaveDisabledKeys() ? 1 : 0),
                encodeKey(key) + key.state);
    for (int index = 0; table.hasPermissionLevels() && index < levelRecordCount(group); ++index)
      writeText(file, group.fileLayout.firstLevelRecord[layer] + index, 0, recordLength,
                table.levels[layer].mid(index * recordLength, recordLength));
  }
}

QString paddedPermissionLevels(const RecordFile& file, const KeyGroup& group, Layer layer) {
  QString levels;
  for (int index = 0; index < levelRecordCount(group); ++index)
    levels += textOf(file, group.fileLayout.firstLevelRecord[layer] + index);
  return levels;
}

}  // namespace configurator::classic
