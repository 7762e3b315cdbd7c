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
struct DeviceRecord : FileSettings {
  explicit DeviceRecord(const Device& model);

  Kind kind() const { return device->kind; }
  const KindInfo& info() const { return infoOf(device->kind); }
  int keyCount() const { return int(qstrlen(info().defaultMap)); }
  int slotCount() const { return int(pointerOffsets.size()); }
  int pointerOffset(int key) const;  // from 0; -1 for a key without a contact
  void standBehind(int slots);
  bool isAsNew() const;  // wherever it stands in its chain

  const Device* device;  // another one of the same kind may take its place
  QByteArray keyMap;
  QByteArray pointerOffsets;
  int keyTableAddress = 0, keyDataAddress = 0;  // in the flash, by the key slots of the devices before it

  bool operator==(const DeviceRecord&) const = default;
};

// The devices on one line, in their order: the main keyboard first, and no kind twice. Indexes count from 0.
class Chain {
 public:
  const std::vector<DeviceRecord>& records() const { return records_; }
  QByteArray deviceCodes() const;
  int size() const { return int(records_.size()); }
  bool isEmpty() const { return records_.empty(); }
  int indexOf(Kind kind) const;  // -1 when it is not there
  bool has(Kind kind) const { return indexOf(kind) >= 0; }
  DeviceRecord& record(Kind kind) { return records_.at(indexOf(kind)); }
  const DeviceRecord& record(Kind kind) const { return records_.at(indexOf(kind)); }
  int moduleCount() const;          // without the parts of the main keyboard
  bool isAsNew(Kind module) const;  // with its parts

  // The main keyboard brings its display and its key lock. Returns the index; Failure when the rules refuse it.
  int addModule(Kind kind);
  // False, and nothing changed, when the rules refuse it or there is no such index.
  bool addDevice(quint8 code);
  bool removeDevice(int index);
  bool moveDevice(int from, int to);

  void removeModule(Kind kind);          // nothing stays without the main keyboard
  bool putBefore(Kind kind, int index);  // adds or moves it; false when it stands there already

  void takeSettings(const Chain& former);  // the keys too, for each device that both have

  int firstKeyNumber(Kind kind) const;  // as the key-map windows count: by the places of the grids before it

  bool operator==(const Chain&) const = default;

 private:
  bool holds(int index) const { return index >= 0 && index < size(); }
  void assignAddresses();

  std::vector<DeviceRecord> records_;
};

}  // namespace keyboard_setup
