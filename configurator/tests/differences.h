#pragma once

#include <QStringList>
#include <vector>

namespace configurator::testing {

using Dump = QStringList;  // Register::dump()

QString kindOf(const QString& line);  // of a dump, or of a place: "flag", "REP"

// One value in which two dumps differ: of a register before and after a transfer, or of the register from which the
// data come and of the one that has got them. Its place reads "flag 133", or "REP 1 12 #3" for the third field of the
// twelfth department.
struct Difference {
  QString place;
  QString before, after;

  QString kind() const { return kindOf(place); }
  QString reported() const { return place + ": \"" + before + "\" became \"" + after + '"'; }
};
std::vector<Difference> differences(const Dump& before, const Dump& after);

bool matches(const char* pattern, const QString& text);  // a regular expression for all of the text

}  // namespace configurator::testing
