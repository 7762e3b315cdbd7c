#pragma once

#include <QString>
#include <array>
#include <vector>

#include "keyboard_setup/model/devicetable.h"

namespace keyboard_setup {

// The settings of a device that are stored only in the configuration file, because a keyboard does not report them.
struct FileSettings {
  static constexpr QChar noSeparator = u'^';
  bool isFiscal = true;
  bool hasAutoread = true;
  std::array<QChar, 3> separators{noSeparator, noSeparator, noSeparator};

  bool operator==(const FileSettings&) const = default;
};

// A device in a chain, with its settings, its key map, and the places of its keys in the keyboard's flash memory.
struct DeviceRecord : FileSettings {
  explicit DeviceRecord(const Device& model);

  Kind kind() const { return device->kind; }
  const KindInfo& kindInfo() const { return infoOf(device->kind); }
  int keyCount() const { return int(qstrlen(kindInfo().defaultKeyMap)); }
  int slotCount() const { return int(keyTableOffsets.size()); }
  int keyTableOffset(int keyIndex) const;  // in the device's key table; -1: the key has no contact
  void setFlashAddresses(int firstSlot);
  bool hasDefaultSettings() const;  // ignores the flash addresses, which depend on the device's place in the chain

  const Device* device;  // can be replaced, but only by another device of the same kind
  QByteArray keyMap;
  QByteArray keyTableOffsets;
  int keyTableAddress = 0, keyDataAddress = 0;  // in the flash memory; they depend on the devices before this one

  bool operator==(const DeviceRecord&) const = default;
};

// A keyboard chain: the devices that are connected to one serial port, one behind the other. The main keyboard comes
// first, and no kind of device occurs twice. All devices are modules, except the display and the key lock, which are
// parts of the main keyboard.
class Chain {
 public:
  const std::vector<DeviceRecord>& records() const { return records_; }
  QByteArray deviceCodes() const;
  int size() const { return int(records_.size()); }
  bool isEmpty() const { return records_.empty(); }
  int indexOf(Kind kind) const;  // -1: the chain has no such device
  bool has(Kind kind) const { return indexOf(kind) >= 0; }
  DeviceRecord& record(Kind kind) { return records_.at(indexOf(kind)); }
  const DeviceRecord& record(Kind kind) const { return records_.at(indexOf(kind)); }
  int moduleCount() const;                     // without the parts of the main keyboard
  bool hasDefaultSettings(Kind module) const;  // for the main keyboard, this includes its parts

  // Adds a module at the end and returns its index. For the main keyboard, also adds its display and its key lock.
  // Throws a Failure if the chain has the module already, or if the chain is empty and the module is not the main
  // keyboard.
  int addModule(Kind kind);
  // Adds a device at the end. Returns false if the code is unknown, if the chain has such a device already, or if the
  // main keyboard is still missing.
  bool addDevice(quint8 code);
  // removeDevice() and moveDevice() return false if there is no device at an index.
  bool removeDevice(int index);
  bool moveDevice(int from, int to);

  void removeModule(Kind kind);            // removing the main keyboard empties the chain
  bool placeBefore(Kind kind, int index);  // adds or moves the module; false: the module stands there already

  // Copies the key maps and the settings in FileSettings, for those kinds of devices that both chains have.
  void copySettingsFrom(const Chain& source);

  // Returns the number that the first key of this device sends, and that the key-map window shows on the key. The
  // numbers begin with 1 and run through all devices with a key grid. The card switches of the chip-card unit count as
  // keys, too.
  int firstKeyNumber(Kind kind) const;

  bool operator==(const Chain&) const = default;

 private:
  bool isValidIndex(int index) const { return index >= 0 && index < size(); }
  void assignFlashAddresses();

  std::vector<DeviceRecord> records_;
};

}  // namespace keyboard_setup
