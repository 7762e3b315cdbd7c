#pragma once

#include <QString>

namespace common {

// Shortens a text that a message quotes. A damaged file, for example, may be a single long line, for which the message
// has no room.
inline QString shortenedForMessage(const QString& text) {
  constexpr qsizetype longest = 100;
  return text.size() <= longest ? text : text.first(longest) + QStringLiteral("...");
}

}  // namespace common
