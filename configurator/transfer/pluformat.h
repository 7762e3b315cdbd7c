#pragma once

#include "configurator/transfer/clearing.h"
#include "configurator/transfer/progress.h"

// The format of the bar-code PLUs, that is, which fields they have and how long these are. An upload sends it before
// the PLUs.
namespace configurator {

// What an upload of the configuration's bar-code PLUs would lose.
struct PluFit {
  // Lines that name the first text that does not fit into the register, such as "8001234567897 Price 2: 1,50", and what
  // the register takes. Empty: all texts fit.
  QStringList mismatch{};
  // Captions of the fields for which PLUs have values although the register lacks them.
  QStringList unsupportedFields{};
};
// Checks whether the PLUs fit into the register. For this, the function may send the register the format that these
// PLUs need. The format takes effect only when clearAndFormatPlu() is called.
PluFit checkPluFormat(Session& session);

// Clears the register's database of bar-code PLUs and formats it with the fields that the configuration's PLUs need. If
// the register refuses these fields, the database gets the most similar ones that the register accepts. Returns false
// if it is not certain that the PLUs were cleared.
bool clearAndFormatPlu(Session& session, ClearingTracker& clearingTracker, Progress& progress);

}  // namespace configurator
