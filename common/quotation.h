#pragma once

#include <QString>

namespace common {

// Shortens a text from a file or a user to what a message has room for, as a damaged file may be a single long line.
inline QString quotation(const QString& text) {
  constexpr qsizetype longest = 100;
  return text.size() <= longest ? text : text.first(longest) + QStringLiteral("...");
}

}  // namespace common
