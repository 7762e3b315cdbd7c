#pragma once

#include <algorithm>
#include <array>

namespace keyboard_setup::flash {

inline constexpr int size = 8192;
inline constexpr int blockLength = 32;   // the bytes that one command reads or writes
inline constexpr int pointerLength = 2;  // high byte first
inline constexpr int slotLength = 32;    // the room for what one key sends

struct Segment {
  int start, length;
  constexpr int end() const { return start + length; }
  constexpr bool contains(int address) const { return address >= start && address < end(); }
};

inline constexpr Segment originByte{6, 1};
inline constexpr Segment deviceList{128, 14};
inline constexpr Segment keyTables{256, 512};
inline constexpr Segment keyData{1024, 7168};

// The parts of the flash memory that this program changes. All other bytes belong to the keyboard.
inline constexpr std::array configurationSegments{originByte, deviceList, keyTables, keyData};

constexpr bool isConfiguration(int address) {
  return std::ranges::any_of(configurationSegments,
                             [address](const Segment& segment) { return segment.contains(address); });
}

}  // namespace keyboard_setup::flash
