#pragma once

#include <QString>
#include <algorithm>
#include <array>

#include "configurator/core/texts.h"

namespace configurator {

// A text joined from entries of the language table and fixed texts: {Text{150}, "1"} reads "Prezzo 1". translated()
// returns the text, with `firstValue` and `secondValue` in place of "%1" and "%2" in the fixed texts.
class Caption {
 public:
  struct Piece {
    constexpr Piece() = default;
    constexpr Piece(Text entry) : text(entry) {}
    constexpr Piece(const char* fixedText) : literal(fixedText) {}

    Text text{};
    const char* literal = "";
    bool isInCapitals = false;
  };

  constexpr Caption() = default;
  constexpr Caption(std::initializer_list<Piece> pieces) : size_(pieces.size()) {
    std::ranges::copy(pieces, pieces_.begin());
  }

  constexpr bool isEmpty() const { return size_ == 0; }
  QString translated(const Texts& texts, const QString& firstValue = {}, const QString& secondValue = {}) const;

 private:
  std::array<Piece, 5> pieces_{};
  std::size_t size_ = 0;
};

constexpr Caption::Piece inCapitals(Text text) {
  Caption::Piece piece(text);
  piece.isInCapitals = true;
  return piece;
}

// Returns the caption without the blanks around it. `value` replaces "%1".
QString captionText(const Texts& texts, const Caption& caption, const QString& value = {});

}  // namespace configurator
