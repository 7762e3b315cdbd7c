#pragma once

#include <QString>

// A code's own last blanks would be lost among those that fill its field in a file, so MarcaEcr is put behind it. A
// code that fills the field has no room for the mark, and needs none.
namespace configurator {

inline constexpr QChar MarcaEcr = u'\u00b4';

inline QString withEndMark(const QString& text) {
  return text + MarcaEcr;
}

inline QString withoutEndMark(const QString& stored) {
  qsizetype length = stored.size();
  while (length > 0 && stored[length - 1] == u' ')
    --length;
  return stored.first(stored.contains(MarcaEcr) ? length - 1 : length);
}

}  // namespace configurator
