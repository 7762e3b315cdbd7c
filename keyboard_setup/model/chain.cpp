#include "keyboard_setup/model/chain.h"

#include <algorithm>

#include "keyboard_setup/model/failure.h"
#include "keyboard_setup/model/flashlayout.h"

namespace keyboard_setup {

DeviceRecord::DeviceRecord(const Device& model)
    : device(&model), keyMap(kindInfo().defaultKeyMap), keyTableOffsets(keyTableOffsetsOf(kindInfo().contacts)) {}

int DeviceRecord::keyTableOffset(int keyIndex) const {
  return keyIndex >= keyTableOffsets.size() || keyTableOffsets[keyIndex] == noContact
             ? -1
             : quint8(keyTableOffsets[keyIndex]);
}

void DeviceRecord::setFlashAddresses(int firstSlot) {
  keyTableAddress = flash::keyTables.start + flash::pointerLength * firstSlot;
  keyDataAddress = flash::keyData.start + flash::slotLength * firstSlot;
}

bool DeviceRecord::hasDefaultSettings() const {
  DeviceRecord defaultRecord(defaultDevice(kind()));
  defaultRecord.keyTableAddress = keyTableAddress;
  defaultRecord.keyDataAddress = keyDataAddress;
  return *this == defaultRecord;
}

QByteArray Chain::deviceCodes() const {
  QByteArray codes;
  for (const DeviceRecord& record : records_)
    codes += char(record.device->code);
  return codes;
}

int Chain::indexOf(Kind kind) const {
  const auto it = std::ranges::find(records_, kind, &DeviceRecord::kind);
  return it == records_.end() ? -1 : int(it - records_.begin());
}

int Chain::moduleCount() const {
  return size() - int(std::ranges::count_if(records_, isPartOfMainKeyboard, &DeviceRecord::kind));
}

bool Chain::hasDefaultSettings(Kind module) const {
  return std::ranges::all_of(records_, [module](const DeviceRecord& record) {
    const bool isInModule =
        record.kind() == module || (module == Kind::MainKeyboard && isPartOfMainKeyboard(record.kind()));
    return !isInModule || record.hasDefaultSettings();
  });
}

int Chain::addModule(Kind kind) {
  const int index = size();
  if (!addDevice(defaultDevice(kind).code))
    throw Failure(deviceRefused);
  if (kind == Kind::MainKeyboard) {
    addModule(Kind::Display);
    addModule(Kind::KeyLock);
  }
  return index;
}

bool Chain::addDevice(quint8 code) {
  const Device* device = findDevice(code);
  if (!device || (device->kind == Kind::MainKeyboard) != isEmpty() || has(device->kind))
    return false;
  records_.emplace_back(*device);
  assignFlashAddresses();
  return true;
}

bool Chain::removeDevice(int index) {
  if (!isValidIndex(index))
    return false;
  records_.erase(records_.begin() + index);
  assignFlashAddresses();
  return true;
}

bool Chain::moveDevice(int from, int to) {
  if (!isValidIndex(from) || !isValidIndex(to))
    return false;
  const DeviceRecord record = records_[from];
  records_.erase(records_.begin() + from);
  records_.insert(records_.begin() + to, record);
  assignFlashAddresses();
  return true;
}

void Chain::removeModule(Kind kind) {
  if (kind == Kind::MainKeyboard)
    records_.clear();
  else
    removeDevice(indexOf(kind));
}

bool Chain::placeBefore(Kind kind, int index) {
  const bool isNew = !has(kind);
  const int from = isNew ? addModule(kind) : indexOf(kind);
  const int to = index > from ? index - 1 : index;
  return (to != from && moveDevice(from, to)) || isNew;
}

void Chain::copySettingsFrom(const Chain& source) {
  for (DeviceRecord& record : records_) {
    if (!source.has(record.kind()))
      continue;
    const DeviceRecord& sourceRecord = source.record(record.kind());
    static_cast<FileSettings&>(record) = sourceRecord;
    record.keyMap = sourceRecord.keyMap;
  }
}

int Chain::firstKeyNumber(Kind kind) const {
  int number = 1;
  for (const DeviceRecord& record : records_) {
    if (record.kind() == kind)
      break;
    if (record.kindInfo().rowCount > 0)
      number += record.keyCount();
  }
  return number;
}

void Chain::assignFlashAddresses() {
  int firstSlot = 0;
  for (DeviceRecord& record : records_) {
    record.setFlashAddresses(firstSlot);
    firstSlot += record.slotCount();
  }
}

}  // namespace keyboard_setup
