#pragma once

#include "configurator/databases/engine/format.h"

namespace configurator {

// A line of the list in which the user sees the sizes of a database, such as the length of a description.
struct FormatLine {
  enum class Kind { Heading, Number, Detail };  // a detail belongs to the number above it
  Kind kind;
  QString caption;
  QString value{};
};
std::vector<FormatLine> linesOfFormat(const Texts& texts, const Database& database, const Format& format);

}  // namespace configurator
