#include "keyboard_setup/model/chain.h"

#include <algorithm>

#include "keyboard_setup/model/failure.h"
#include "keyboard_setup/model/flashlayout.h"

namespace keyboard_setup {

ModuleRecord::ModuleRecord(const Device& model)
    : device(&model), KeyMap(info().defaultMap), KeyCodes(MakeKeyCodes(info().positions)) {}

int ModuleRecord::KeyCodeAt(int key) const {
  return key >= KeyCodes.size() || KeyCodes[key] == noContact ? -1 : quint8(KeyCodes[key]);
}

void ModuleRecord::standBehind(int keySlots) {
  KeyTableOffset = flash::keyTables.start + flash::pointerLength * keySlots;
  KeyDataOffset = flash::keyData.start + flash::slotLength * keySlots;
}

bool ModuleRecord::isAsNew() const {
  ModuleRecord fresh(usualDevice(kind()));
  fresh.KeyTableOffset = KeyTableOffset;
  fresh.KeyDataOffset = KeyDataOffset;
  return *this == fresh;
}

QByteArray Chain::DeviceMap() const {
  QByteArray codes;
  for (const ModuleRecord& each : modules_)
    codes += char(each.device->code);
  return codes;
}

int Chain::indexOf(Kind kind) const {
  const auto found = std::ranges::find(modules_, kind, &ModuleRecord::kind);
  return found == modules_.end() ? -1 : int(found - modules_.begin());
}

int Chain::moduleCount() const {
  return size() - int(std::ranges::count_if(modules_, isPartOfMainKeyboard, &ModuleRecord::kind));
}

bool Chain::isAsNew(Kind module) const {
  return std::ranges::all_of(modules_, [module](const ModuleRecord& each) {
    const bool belongs = each.kind() == module || (module == Kind::QK096 && isPartOfMainKeyboard(each.kind()));
    return !belongs || each.isAsNew();
  });
}

int Chain::AddModule(Kind kind) {
  const int index = size();
  if (!AddDevice(usualDevice(kind).code))
    throw Failure(deviceRefused);
  if (kind == Kind::QK096) {
    AddModule(Kind::LCD);
    AddModule(Kind::KEYLOCK);
  }
  return index;
}

bool Chain::AddDevice(quint8 code) {
  const Device* device = findDevice(code);
  if (!device || (device->kind == Kind::QK096) != isEmpty() || has(device->kind))
    return false;
  modules_.emplace_back(*device);
  assignOffsets();
  return true;
}

bool Chain::RemoveDevice(int index) {
  if (!holds(index))
    return false;
  modules_.erase(modules_.begin() + index);
  assignOffsets();
  return true;
}

bool Chain::MoveDevice(int from, int to) {
  if (!holds(from) || !holds(to))
    return false;
  const ModuleRecord moved = modules_[from];
  modules_.erase(modules_.begin() + from);
  modules_.insert(modules_.begin() + to, moved);
  assignOffsets();
  return true;
}

void Chain::removeModule(Kind kind) {
  if (kind == Kind::QK096)
    modules_.clear();
  else
    RemoveDevice(indexOf(kind));
}

bool Chain::putBefore(Kind kind, int index) {
  const bool isNew = !has(kind);
  const int from = isNew ? AddModule(kind) : indexOf(kind);
  const int to = index > from ? index - 1 : index;
  return (to != from && MoveDevice(from, to)) || isNew;
}

void Chain::takeSettings(const Chain& former) {
  for (ModuleRecord& record : modules_) {
    if (!former.has(record.kind()))
      continue;
    const ModuleRecord& same = former.record(record.kind());
    static_cast<FileSettings&>(record) = same;
    record.KeyMap = same.KeyMap;
  }
}

int Chain::FirstKeyNumber(Kind kind) const {
  int number = 1;
  for (const ModuleRecord& each : modules_) {
    if (each.kind() == kind)
      break;
    number += each.info().Rows * each.info().Columns;
  }
  return number;
}

void Chain::assignOffsets() {
  int slotsBefore = 0;
  for (ModuleRecord& each : modules_) {
    each.standBehind(slotsBefore);
    slotsBefore += each.KeySlots();
  }
}

}  // namespace keyboard_setup
