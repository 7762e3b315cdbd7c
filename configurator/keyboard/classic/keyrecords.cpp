#include "configurator/keyboard/classic/keyrecords.h"

#include <algorithm>

#include "platform/errors.h"

namespace configurator::classic {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr int recordLength = 10;
constexpr int firstKeyRecord = 9;
constexpr ByLayer<qsizetype> itemAt{0, 5};  // where the encoded key begins; its state follows it

[[noreturn]] void throwIncomplete() {
  throw platform::RunTimeError(platform::ErrorNumber::PastEndOfFile);
}

QString textOf(const RecordFile& file, int record) {
  return file.record(record, recordLength).paddedText(0, recordLength);
}

void putText(RecordFile& file, int number, qsizetype offset, qsizetype width, const QString& text) {
  Record record = file.record(number, recordLength);
  record.setText(offset, width, text);
  file.setRecord(number, record);
}

int levelRecordCount(const KeyGroup& group) {
  return (group.keyCount + recordLength - 1) / recordLength;
}

int countRecordsWithDigits(const RecordFile& file, int first, int count) {
  int found = 0;
  for (int record = first; record < first + count; ++record)
    found += std::ranges::any_of(textOf(file, record), [](QChar character) { return character.isDigit(); }) ? 1 : 0;
  return found;
}

bool isCutOffWithin(const RecordFile& file, int first, int last) {
  return file.sizeInBytes() > (first - 1) * recordLength && file.sizeInBytes() < last * recordLength;
}

Keys readKeys(const RecordFile& file, const KeyGroup& group, Layer layer) {
  Keys keys;
  for (int index = 0; index < group.keyCount; ++index) {
    const QString record = textOf(file, group.inFile.firstRecord + index);
    std::optional<Key> key = decodeKey(record.mid(itemAt[layer], encodedKeyLength));
    if (!key)
      throwIncomplete();
    key->state = record[itemAt[layer] + encodedKeyLength];
    keys.push_back(*key);
  }
  return keys;
}

ByLayer<QString> readPermissionLevels(const RecordFile& file, const KeyGroup& group) {
  const ByLayer<int>& first = group.inFile.firstLevelRecord;
  const int count = levelRecordCount(group);
  if (isCutOffWithin(file, first[Normal], first[Shift] + count - 1))
    throwIncomplete();
  ByLayer<QString> levels;
  for (const Layer layer : bothLayers) {
    if (countRecordsWithDigits(file, first[layer], count) < count)
      return {};
    for (int record = first[layer]; record < first[layer] + count; ++record)
      levels[layer] += textOf(file, record);
    levels[layer].truncate(group.keyCount);
  }
  return levels;
}

}  // namespace

KeyTables readTables(const RecordFile& file, const Keyboard& keyboard) {
  if (file.sizeInBytes() % recordLength != 0 ||
      file.sizeInBytes() < (firstKeyRecord - 1 + keyboard.keyRecords) * recordLength)
    throwIncomplete();
  KeyTables tables = emptyTables(keyboard);
  for (KeyTable& table : tables) {
    const KeyGroup& group = *table.group;
    if (!group.onRegister.optional || countRecordsWithDigits(file, group.inFile.firstRecord, group.keyCount) > 0)
      for (const Layer layer : group.editableLayers())
        table.keys[layer] = readKeys(file, group, layer);
    if (keyboard.has(Keyboard::Levels))
      table.levels = readPermissionLevels(file, group);
  }
  return tables;
}

void fillWithBlankKeys(RecordFile& file, const Keyboard& keyboard) {
  const QString blank = encodeKey({}) + ' ';
  for (int index = 0; index < keyboard.keyRecords; ++index)
    putText(file, firstKeyRecord + index, 0, recordLength, blank + blank);
}

void putTable(RecordFile& file, const KeyTable& table) {
  const KeyGroup& group = *table.group;
  for (const Layer layer : bothLayers) {
    int record = group.inFile.firstRecord;
    for (const Key& key : table.keys[layer])
      putText(file, record++, itemAt[layer], encodedKeyLength + (group.canHaveDisabledKeys() ? 1 : 0),
              encodeKey(key) + key.state);
    for (int piece = 0; table.hasPermissionLevels() && piece < levelRecordCount(group); ++piece)
      putText(file, group.inFile.firstLevelRecord[layer] + piece, 0, recordLength,
              table.levels[layer].mid(piece * recordLength, recordLength));
  }
}

QString paddedPermissionLevels(const RecordFile& file, const KeyGroup& group, Layer layer) {
  QString records;
  for (int piece = 0; piece < levelRecordCount(group); ++piece)
    records += textOf(file, group.inFile.firstLevelRecord[layer] + piece);
  return records;
}

}  // namespace configurator::classic
