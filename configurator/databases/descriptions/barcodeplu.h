#pragma once

#include "configurator/databases/engine/format.h"

// Names for the fields of bar-code PLUs, as in texts[pluField::price], and positions in their data file.
namespace configurator {

// Positions of the fields in barCodePlu.fields and in Plu::texts.
namespace pluField {
inline constexpr int description = 0;
inline constexpr int price = 1;
inline constexpr int department = 5;
inline constexpr int flags = 8;
inline constexpr int recyclingFee = 12;
inline constexpr int stock = 13;
inline constexpr int firstAdjustment = 14;  // first of the fields that link to a discount and a mark-up
inline constexpr int count = 18;            // number of fields; tables elsewhere must have a row for each
}  // namespace pluField

inline constexpr int pluRecordLength = 210;

// Positions in the header of the PLUs' data file. No other data file has this layout.
namespace pluHeader {
inline constexpr Location formatName{101, 50};
inline constexpr Location pluCount{175, 6};
inline constexpr qsizetype memoryUsedOffset = 181;

constexpr qsizetype offsetOfFormatNumber(int index) {  // index counts from 0
  constexpr int firstOffset = 151;
  constexpr int firstNewerOffset = 189;
  constexpr int olderCount = 12;
  return index < olderCount ? firstOffset + 2 * index : firstNewerOffset + 2 * (index - olderCount);
}
}  // namespace pluHeader

}  // namespace configurator
