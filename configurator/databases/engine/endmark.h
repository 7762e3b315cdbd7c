#pragma once

#include "configurator/core/rules.h"

// A code's own last blanks would be lost among those that fill its field in a file, so a mark is put behind it. A code
// that fills the field has no room for the mark, and needs none.
namespace configurator {

inline constexpr QChar endMark = u'\u00b4';

inline QString withEndMark(const QString& text) {
  return text + endMark;
}

inline QString withoutEndMark(const QString& stored) {
  return withoutPadding(stored).chopped(stored.contains(endMark) ? 1 : 0);
}

}  // namespace configurator
