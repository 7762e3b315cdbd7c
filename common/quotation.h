#pragma once

#include <QString>

namespace common {

// As much of a text from outside as a message has room for: a damaged file may be a single line.
inline QString quotation(const QString& text) {
  constexpr qsizetype longest = 100;
  return text.size() <= longest ? text : text.first(longest) + QStringLiteral("...");
}

}  // namespace common
