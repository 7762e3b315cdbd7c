#pragma once

#include "configurator/core/rules.h"

// A code may end in blanks. In a file, these blanks would look like padding, so a mark is stored after the code. A code
// that fills its whole field has no room for the mark, and needs none.
namespace configurator {

inline constexpr QChar endMark = u'\u00b4';

inline QString withEndMark(const QString& text) {
  return text + endMark;
}

inline QString withoutEndMark(const QString& text) {
  return withoutTrailingBlanks(text).chopped(text.contains(endMark) ? 1 : 0);
}

}  // namespace configurator
