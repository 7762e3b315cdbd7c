#pragma once

#include <QByteArray>
#include <QSize>
#include <span>

// The devices, such as keyboards and card readers, that a keyboard chain can have. The devices of a chain are connected
// to one serial port, one behind the other.
namespace keyboard_setup {

enum class Kind { MainKeyboard = 1, Display, KeyLock, Extension, CardReader, ChipCardUnit };

struct KindInfo {
  Kind kind;
  const char* sectionName;    // its section in the configuration file; null for a part of the main keyboard
  int rowCount, columnCount;  // the size of its key grid; 0: it has none
  const char* defaultKeyMap;
  const char* contacts;  // the contact of each key, in the form that keyTableOffsetsOf() reads

  QSize gridSize() const { return {columnCount, rowCount}; }
};

struct Device {
  quint8 code;
  Kind kind;
  const char* setting;  // the value of "Backlight" or "Tracks" in the configuration file that means this device
  // The position and the value of the byte that stands for this device in the identity block of a module, and the name
  // that the user sees.
  int identityOffset;
  quint8 identityValue;
  const char* identityName;
};

std::span<const KindInfo> kindInfos();
const KindInfo& infoOf(Kind kind);

std::span<const Device> deviceTable();
const Device* findDevice(quint8 code);  // null when there is no such code
const Device& defaultDevice(Kind kind);

bool isPartOfMainKeyboard(Kind kind);

inline constexpr char noContact = '\xFF';
// Turns a list of contacts, such as "a1 ,b1 ,   ,h12", into the offset of each key in the device's key table. The
// result is padded to a multiple of 16 keys, and empty if the list is malformed. Throws InvalidCall for a contact that
// would need an offset above 255.
QByteArray keyTableOffsetsOf(const QByteArray& contacts);

}  // namespace keyboard_setup
