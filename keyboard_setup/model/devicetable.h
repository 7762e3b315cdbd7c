#pragma once

#include <QByteArray>
#include <QSize>
#include <span>

// The devices that a keyboard chain can hold.
namespace keyboard_setup {

enum class Kind { MainKeyboard = 1, Display, KeyLock, Extension, CardReader, ChipCardUnit };

// What all devices of a kind have in common.
struct KindInfo {
  Kind kind;
  const char* keyword;  // its section of a configuration file; null for a part of the main keyboard
  int rows, columns;    // of its key grid, 0 without one
  const char* defaultMap;
  const char* positions;  // of each key's contact, as pointerOffsetsOf() reads them

  QSize grid() const { return {columns, rows}; }
};

struct Device {
  quint8 code;
  Kind kind;
  const char* setting;  // the value of "Backlight" or "Tracks" that this code stands for
  // In a module's identity block.
  int identityOffset;
  quint8 identityValue;
  const char* identityName;
};

std::span<const KindInfo> kinds();
const KindInfo& infoOf(Kind kind);

std::span<const Device> deviceTable();
const Device* findDevice(quint8 code);  // null when there is no such code
const Device& usualDevice(Kind kind);   // the one that a new module is

bool isPartOfMainKeyboard(Kind kind);

inline constexpr char noContact = '\xFF';
// "a1 ,b1 ,   ,h12": for each key the offset of its word in the device's pointer table, padded to a multiple of 16.
// Empty for a malformed list; InvalidCall for a position that has no code.
QByteArray pointerOffsetsOf(const QByteArray& positions);

}  // namespace keyboard_setup
