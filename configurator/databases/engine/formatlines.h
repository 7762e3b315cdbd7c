#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// The format as the user reads it.
struct FormatLine {
  enum class Kind { Heading, Number, Detail };  // a detail belongs to the number above it
  Kind kind;
  QString caption;
  QString value{};
};
std::vector<FormatLine> formatLines(const Texts& texts, const Database& database, const Format& format);

}  // namespace configurator
