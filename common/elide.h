#pragma once

#include <QString>

namespace common {

// Shortens a text that a message quotes. A damaged file, for example, may be a single long line, for which the message
// has no room.
inline QString elide(const QString& text) {
  constexpr qsizetype maxLength = 100;
  return text.size() <= maxLength ? text : text.first(maxLength) + QStringLiteral("...");
}

}  // namespace common
