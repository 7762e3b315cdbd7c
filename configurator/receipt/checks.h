#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// Checks what the user entered in an editor before it is applied. Each check stores a fault in every value that is
// wrong, and returns true if there is one. If all values are right, each number is rewritten in its plain form, and an
// empty one gets the value that it stands for.
namespace configurator::receipt {

using Check = bool (*)(const Session& session, Layout& layout, int entry);

bool findHeaderFaults(const Session& session, Layout& layout, int entry);
bool findCourtesyFaults(const Session& session, Layout& layout, int entry);
bool findAdditionalFaults(const Session& session, Layout& layout, int);
bool findPreBillFaults(const Session& session, Layout& layout, int);
bool findLotteryFaults(const Session& session, Layout& layout, int entry);
bool findPhraseFaults(const Session& session, Layout& layout, int entry);
bool findRecyclingFaults(const Session& session, Layout& layout, int);

// Stands for the promotional message where `entry` is otherwise the index of a holiday's message. Both kinds of message
// have the same editor and the same check.
inline constexpr int promotionEntry = -1;
Phrase& phraseOf(Layout& layout, int entry);

}  // namespace configurator::receipt
