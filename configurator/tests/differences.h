#pragma once

#include <QStringList>
#include <vector>

namespace configurator::testing {

using Dump = QStringList;  // Register::dump()

QString kindOf(const QString& line);  // of a dump, or of a place: "flag", "REP"

// One value in which two registers differ. Its place reads "flag 133", or "REP 1 12 #3" for the third field of the
// twelfth department.
struct Difference {
  QString place;
  QString first, second;

  QString kind() const { return kindOf(place); }
  QString reported() const { return place + ": \"" + first + "\" became \"" + second + '"'; }
};
std::vector<Difference> differences(const Dump& first, const Dump& second);

bool matches(const char* pattern, const QString& text);  // a regular expression for all of the text

}  // namespace configurator::testing
