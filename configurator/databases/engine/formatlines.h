#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// A line of a database's format, as it is listed for the user.
struct FormatLine {
  enum class Kind { Heading, Number, Detail };  // a detail belongs to the number above it
  Kind kind;
  QString caption;
  QString value{};
};
std::vector<FormatLine> formatLines(const Texts& texts, const Database& database, const Format& format);

}  // namespace configurator
