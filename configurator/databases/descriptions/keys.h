#pragma once

#include "configurator/databases/engine/endmark.h"
#include "configurator/databases/engine/format.h"

// What the two databases accessKeys and touchKeys have in common. Both contain keys of the touch models.
namespace configurator {

// Indices of a key's fields in accessKeys.fields and touchKeys.fields, which begin with the same fields. The texts of a
// record are in the same order, so texts[keyField::page] is the page of the key.
namespace keyField {
enum Index : int {
  type,
  code,  // the code of a PLU; in touchKeys, it can also be the name of a function
  description,
  position,
  page,
  background,
  textColour,
  shortCode,
  department,
  group,
  groupDescription,
  size,  // only in touchKeys: on older registers the size, on newer ones the size plus keySizeCount times the font
  font,
};
}  // namespace keyField

inline constexpr int keyRecordLength = 240;
inline constexpr int keySizeCount = 4;
inline constexpr int keyFontCount = 3;
inline constexpr Coding endMarkCoding{.encode = withEndMark, .decode = withoutEndMark};

// Lines in the log of a transfer.
inline constexpr Caption keyNotRead{"    %1", Text{693}, " %2"};
inline constexpr Caption keyNotWritten{"    %1", Text{692}, " %2"};

// clang-format off
inline constexpr FormatNumber keyNumbers[] = {  // the formats of both databases begin with these numbers
    {{Text{413}}, 1, DisplayRule::Always},  // type
    {{Text{414}}, 2, DisplayRule::Always},  // code
    {{Text{55}}, 3, DisplayRule::Always},   // length of the description
    {{Text{795}}, 4},                       // position
    {{Text{417}}, 5},                       // page
    {{Text{418}}, 6},                       // background
    {{Text{419}}, 7},                       // text colour
    {{Text{49}}, 8},                        // short code
    {{Text{166}}, 9},                       // department
    {{Text{1012}}, 10},                     // group
    {{Text{59}}, 11},                       // length of the group's descriptor
};
// clang-format on
inline constexpr Comparison keyComparisons[] = {{Comparison::Kind::Count, 0, 1}};

constexpr bool isPluType(int type) {
  return (type >= 1 && type <= 7) || type == 15;
}

// Returns how many characters the text on a key may have. The register refuses a key with a longer text.
inline int maxKeyTextLength(const Database& keys, const Format& format) {
  const Field& textField = keys.fields[keyField::description];
  const int maxLength = format.formatNumberAt(textField.availability.positionInFormat);
  return maxLength > 0 ? maxLength : textField.location.width;
}

inline common::Screen screenOf(const Session& session) {
  return session.model == nullptr ? common::Screen() : session.model->screen;
}

// Offsets in the preamble of the data file of touchKeys. The preamble is everything before the first key: a header,
// then five records for the functions of the additional keys.
namespace touchPreamble {

struct StoredParameter {
  int identifier;
  Location location;
};

// In the data file, these texts stand for a parameter that the register refused to report. An upload does not send it.
inline constexpr QStringView unknownNumber = u"00";
inline constexpr QStringView unknownFunction = u"?";

inline constexpr Location extendedFirmwareVersion{149, 16};
inline constexpr StoredParameter keyboardKind{10160, {46, 2}};
inline constexpr StoredParameter keyboardTheme{10158, {205, 2}};

constexpr StoredParameter additionalFunction(int index) {  // index counts from 0
  constexpr int firstIdentifier = 10105;
  constexpr int width = 38;
  constexpr int countPerRecord = 6;
  return {firstIdentifier + index,
          {keyRecordLength * (1 + index / countPerRecord) + width * (index % countPerRecord), width}};
}

}  // namespace touchPreamble
}  // namespace configurator
