#pragma once

#include <bitset>

#include "common/models.h"
#include "configurator/core/texts.h"
#include "configurator/keyboard/touch/keyboard.h"

// Where keys stand on a page. Positions count from 0, row by row.
namespace configurator::touch {

inline constexpr int pageColumns = 4;
using Positions = std::bitset<common::Screen().positions>;

constexpr int columnsOf(KeySize size) {
  return size == KeySize::Wide || size == KeySize::Large ? 2 : 1;
}
constexpr int rowsOf(KeySize size) {
  return size == KeySize::Tall || size == KeySize::Large ? 2 : 1;
}
Text nameOf(KeySize size);

Positions covered(int position, KeySize size, int positions);  // as far as the page reaches
bool staysOnPage(int position, KeySize size, int positions);

struct PageLayout {
  struct Cell {
    int slot = 0;  // of the key that begins here
    KeySize size = KeySize::Standard;
  };
  struct Refusal {
    int position;
    KeySize size;
  };
  enum class Fit { Fits, OverBorder, Taken, Covered };

  std::vector<Cell> cells;
  std::vector<Refusal> refusals;  // keys that are shown smaller than they are stored

  int positions() const { return static_cast<int>(cells.size()); }
  const Cell& at(int position) const { return cells.at(static_cast<std::size_t>(position)); }
  Fit fit(int position, KeySize size) const;  // among the keys at other positions
  int shownAt(int position) const;            // a free position is no longer there when a larger key covers it
};

// Keys get their sizes in the order of the table, so a larger one may cover a neighbour that stands later in it. One
// whose position the page does not have is left out.
PageLayout layoutOf(const Keyboard& keyboard, int page, int positions);
QString refusedSizes(const Texts& texts, const PageLayout& layout);  // a line for each refusal

// What the keys of the page claim, each with its stored size, but for the one at the position.
Positions takenBesides(const Keyboard& keyboard, int page, int positions, int position);

}  // namespace configurator::touch
