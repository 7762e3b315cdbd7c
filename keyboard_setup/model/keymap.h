#pragma once

#include <QByteArray>
#include <QSize>
#include <array>
#include <vector>

// A key map holds the type of each key as a character: first the positions of the key grid, row by row, then the keys
// outside the grid. If a key covers several positions, its type stands at the top left one. Positions count from 0. The
// width of a grid is its number of columns, the height its number of rows.
namespace keyboard_setup {

namespace key {

inline constexpr char single = '1', vertical = '2', horizontal = '3', quadruple = '4';
inline constexpr char unused = '0';  // switched off, or covered by a larger key
inline constexpr char none = ' ';
inline constexpr std::array shapes{single, vertical, horizontal, quadruple};

constexpr bool isUsedKey(char keyType) {
  return keyType >= single && keyType <= quadruple;
}

constexpr QSize extentOf(char keyType) {
  return {keyType == horizontal || keyType == quadruple ? 2 : 1, keyType == vertical || keyType == quadruple ? 2 : 1};
}

}  // namespace key

// Returns the positions that a key covers, beginning with `position`, its top left one. Empty if the key would reach
// beyond the grid.
std::vector<int> coveredPositions(char keyType, int position, QSize gridSize);

// Makes sure that no two keys cover the same position, and that no key reaches beyond the grid. A large key that does
// not fit is reduced to one position. A key whose own position is covered by a large key becomes unused.
void resolveKeyOverlaps(QByteArray& map, QSize gridSize);

// A key map while it is edited. If the user covers a switched-off key with a larger key, the grid remembers that the
// covered key is switched off.
class KeyGrid {
 public:
  KeyGrid(QByteArray map, QSize gridSize);

  const QByteArray& keyMap() const { return map_; }
  char typeAt(int position) const { return map_[position]; }
  bool isTopLeftOfKey(int position) const;

  QByteArray allowedShapes(int position) const;  // empty for a key that is switched off
  // `shape` is one of the allowed shapes, key::unused to switch the key off, or key::single to switch it on again.
  void setShape(int position, char shape);

 private:
  int topLeftOfKeyAt(int position) const;

  QByteArray map_;
  QSize gridSize_;
  std::vector<bool> isSwitchedOff_;
};

}  // namespace keyboard_setup
