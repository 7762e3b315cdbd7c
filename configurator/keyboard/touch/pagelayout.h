#pragma once

#include <bitset>

#include "common/models.h"
#include "configurator/core/texts.h"
#include "configurator/keyboard/touch/keyboard.h"

// Where keys stand on a page. Positions count from 0, row by row.
namespace configurator::touch {

inline constexpr int pageColumnCount = 4;
using Positions = std::bitset<common::Screen().positionCount>;

constexpr int columnSpan(KeySize size) {
  return size == KeySize::Wide || size == KeySize::Large ? 2 : 1;
}
constexpr int rowSpan(KeySize size) {
  return size == KeySize::Tall || size == KeySize::Large ? 2 : 1;
}
Text nameOf(KeySize size);

// Returns the positions that a key covers. Positions beyond the border of the page are left out.
Positions coveredPositions(int positionIndex, KeySize size, int positionCount);
bool fitsOnPage(int positionIndex, KeySize size, int positionCount);

struct PageLayout {
  struct Cell {
    int slot = 0;  // slot of the key whose top left corner is here; 0: none
    KeySize size = KeySize::Standard;
  };
  struct OversizedKey {
    int position;
    KeySize size;
  };
  enum class Fit { Fits, OverBorder, CoversKey, Overlaps };

  std::vector<Cell> cells;
  // Keys that are shown in standard size because their own size does not fit. The user gets a list of these keys. Some
  // large keys are not listed: see shouldReportOversize().
  std::vector<OversizedKey> oversizedKeys;

  int positionCount() const { return static_cast<int>(cells.size()); }
  const Cell& at(int position) const { return cells.at(static_cast<std::size_t>(position)); }
  Fit fit(int position, KeySize size) const;  // considers the keys at all other positions
  int positionOfKeyAt(int position) const;    // the position itself, or that of the larger key that covers it
};

// Places the keys of a page in the order in which `keyboard` lists them, so a large key may cover a neighbour that
// comes later. Keys at a position that the page does not have are left out.
PageLayout layoutOf(const Keyboard& keyboard, int page, int positionCount);
QString oversizedKeyLines(const Texts& texts, const PageLayout& layout);  // a line for each oversized key

// Returns the positions of the page that remain occupied if the key at `position` is moved away.
Positions positionsOfOtherKeys(const Keyboard& keyboard, int page, int positionCount, int position);

}  // namespace configurator::touch
