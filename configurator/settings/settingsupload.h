#pragma once

#include <map>

#include "configurator/core/mover.h"

// From the files of the session's configuration to the register: what it offered at the download, nothing else.
namespace configurator {

// Which parameter of the configuration each of the register's is, where the two have different identifiers.
using Sources = std::map<int, int>;
inline constexpr int withoutSource = 0;  // the configuration has none, and the register's must not stay
inline constexpr int leftAlone = -1;

Outcome uploadFlags(Session& session, Progress& progress);
Outcome uploadNumbers(Session& session, Progress& progress, const Sources& sources = {});
Outcome uploadDescriptors(Session& session, Progress& progress, const Sources& sources = {});
Outcome uploadDates(Session& session, Progress& progress);
Outcome uploadTotalizers(Session& session, Progress& progress);
Outcome uploadLateDescriptors(Session& session, Progress& progress);  // some descriptors once more

// Makes a register that works that way take its new receipt header. It need not answer: only a lost link gives its
// code.
int announceNewHeader(Session& session);

}  // namespace configurator
