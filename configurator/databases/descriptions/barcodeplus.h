#pragma once

#include "configurator/databases/engine/format.h"

// What those who read and write bar-code PLUs must know beyond the tables of barCodePlus.
namespace configurator {

// Places in the table of fields.
namespace pluField {
inline constexpr int description = 0;
inline constexpr int price = 1;
inline constexpr int department = 5;
inline constexpr int flags = 8;
inline constexpr int recyclingFee = 12;
inline constexpr int stock = 13;
inline constexpr int firstAdjustment = 14;  // the links to a discount and a mark-up end the record
inline constexpr int count = 18;            // other tables have a row for each of them
}  // namespace pluField

inline constexpr int pluRecordLength = 210;

// Where the header, which is laid out like no other, has the format.
namespace pluHeader {
inline constexpr Place formatName{101, 50};
inline constexpr Place pluCount{175, 6};
inline constexpr qsizetype spaceUsed = 181;

constexpr qsizetype formatNumberAt(int index) {  // from 0
  constexpr int firstNumber = 151;
  constexpr int firstYoungerNumber = 189;
  constexpr int older = 12;
  return index < older ? firstNumber + 2 * index : firstYoungerNumber + 2 * (index - older);
}
}  // namespace pluHeader

}  // namespace configurator
