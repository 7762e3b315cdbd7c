#pragma once

#include "configurator/core/session.h"
#include "configurator/receipt/layout.h"

// Checks what the user entered in an editor before it is applied. Each check returns true if a value is wrong, and
// stores the reason in Value::fault. If all values are right, numbers are tidied up: "007" becomes "7", and an empty
// number becomes its default.
namespace configurator::receipt {

using Check = bool (*)(const Session& session, Layout& layout, int entry);

bool findHeaderFaultsOrNormalize(const Session& session, Layout& layout, int lineFromZero);
bool findCourtesyFaultsOrNormalize(const Session& session, Layout& layout, int lineFromZero);
bool findAdditionalLineFaultsOrNormalize(const Session& session, Layout& layout, int);
bool findPreBillFaultsOrNormalize(const Session& session, Layout& layout, int);
bool findLotteryFaultsOrNormalize(const Session& session, Layout& layout, int messageFromZero);
bool findPhraseFaultsOrNormalize(const Session& session, Layout& layout, int entry);
bool findRecyclingFaultsOrNormalize(const Session& session, Layout& layout, int);

// findPhraseFaultsOrNormalize() and holidayOrPromotion() take the number of a message as `entry`: 0 is the message for
// the first holiday, 1 that for the second, and -1 the promotional message.
inline constexpr int promotionEntry = -1;
Phrase& holidayOrPromotion(Layout& layout, int entry);

}  // namespace configurator::receipt
