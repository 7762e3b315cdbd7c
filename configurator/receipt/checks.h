#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// Checks what the user entered in an editor before it is applied. Each check returns true if a value is wrong, and
// stores the reason in Value::fault. If all values are right, numbers are tidied up: "007" becomes "7", and an empty
// number becomes its default.
namespace configurator::receipt {

using FindFaults = bool (*)(const Session& session, Layout& layout, int entryIndex);

bool findHeaderFaults(const Session& session, Layout& layout, int lineIndex);
bool findCourtesyFaults(const Session& session, Layout& layout, int lineIndex);
bool findAdditionalLineFaults(const Session& session, Layout& layout, int);
bool findPreBillFaults(const Session& session, Layout& layout, int);
bool findLotteryFaults(const Session& session, Layout& layout, int messageIndex);
bool findPhraseFaults(const Session& session, Layout& layout, int phraseIndex);
bool findRecyclingFaults(const Session& session, Layout& layout, int);

// The index of a message: 0 is the message for the first holiday, 1 that for the second, and promotionIndex the
// promotional message.
inline constexpr int promotionIndex = -1;
Phrase& phraseAt(Layout& layout, int phraseIndex);

}  // namespace configurator::receipt
