#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// What an editor's entries must be before they are applied. Each check tells the fault of every value that is wrong and
// is true when there is one. Until all is well they stay as they were typed; then every number gets its plain form, and
// a blank one what it counts as.
namespace configurator::receipt {

using Check = bool (*)(const Session& session, Layout& layout, int entry);

bool findHeaderFaults(const Session& session, Layout& layout, int entry);
bool findCourtesyFaults(const Session& session, Layout& layout, int entry);
bool findAdditionalFaults(const Session& session, Layout& layout, int);
bool findPreBillFaults(const Session& session, Layout& layout, int);
bool findLotteryFaults(const Session& session, Layout& layout, int entry);
bool findPhraseFaults(const Session& session, Layout& layout, int entry);
bool findRecyclingFaults(const Session& session, Layout& layout, int);

inline constexpr int promotionEntry = -1;  // the promotional message, which shares editor and check with the holidays
Phrase& phraseOf(Layout& layout, int entry);

}  // namespace configurator::receipt
