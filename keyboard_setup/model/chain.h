#pragma once

#include <QString>
#include <array>
#include <vector>

#include "keyboard_setup/model/devicetable.h"

namespace keyboard_setup {

// What only the configuration file knows of a device, and no keyboard tells.
struct FileSettings {
  static constexpr QChar noSeparator = u'^';
  bool fiscal = true;
  bool autoread = true;
  std::array<QChar, 3> separators{noSeparator, noSeparator, noSeparator};

  bool operator==(const FileSettings&) const = default;
};

// One device of a chain.
struct ModuleRecord : FileSettings {
  explicit ModuleRecord(const Device& model);

  Kind kind() const { return device->kind; }
  const KindInfo& info() const { return infoOf(device->kind); }
  int KeyCount() const { return int(qstrlen(info().defaultMap)); }
  int KeySlots() const { return int(KeyCodes.size()); }
  int KeyCodeAt(int key) const;  // from 0; -1 for a key without a contact
  void standBehind(int keySlots);
  bool isAsNew() const;  // wherever it stands in its chain

  const Device* device;  // another one of the same kind may take its place
  QByteArray KeyMap;
  QByteArray KeyCodes;
  int KeyTableOffset = 0, KeyDataOffset = 0;  // in the flash, by the key slots of the devices before it

  bool operator==(const ModuleRecord&) const = default;
};

// The devices on one line, in their order: the main keyboard first, and no kind twice. Indexes count from 0.
class Chain {
 public:
  const std::vector<ModuleRecord>& Modules() const { return modules_; }
  QByteArray DeviceMap() const;  // a device code for each
  int size() const { return int(modules_.size()); }
  bool isEmpty() const { return modules_.empty(); }
  int indexOf(Kind kind) const;  // -1 when it is not there
  bool has(Kind kind) const { return indexOf(kind) >= 0; }
  ModuleRecord& record(Kind kind) { return modules_.at(indexOf(kind)); }
  const ModuleRecord& record(Kind kind) const { return modules_.at(indexOf(kind)); }
  int moduleCount() const;          // without the parts of the main keyboard
  bool isAsNew(Kind module) const;  // with its parts

  // The main keyboard brings its display and its key lock. Returns the index; Failure when the rules refuse it.
  int AddModule(Kind kind);
  // False, and nothing changed, when the rules refuse it or there is no such index.
  bool AddDevice(quint8 code);
  bool RemoveDevice(int index);
  bool MoveDevice(int from, int to);

  void removeModule(Kind kind);          // nothing stays without the main keyboard
  bool putBefore(Kind kind, int index);  // adds or moves it; false when it stands there already

  void takeSettings(const Chain& former);  // the keys too, for each device that both have

  int FirstKeyNumber(Kind kind) const;  // as the key-map windows count: by the places of the grids before it

  bool operator==(const Chain&) const = default;

 private:
  bool holds(int index) const { return index >= 0 && index < size(); }
  void assignOffsets();

  std::vector<ModuleRecord> modules_;
};

}  // namespace keyboard_setup
