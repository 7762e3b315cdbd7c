#pragma once

#include <optional>

#include "configurator/core/link.h"

namespace configurator {

// Checks whether the program may work on the register that has just been identified. Returns nullopt if it may,
// otherwise what to tell the user. If reports are pending, confirmViewOnly asks the user whether to link the register
// for viewing only. If he declines, the returned text is empty. Throws NoAnswerError if the register does not answer a
// question that the check needs.
std::optional<Link::Refusal> checkRegister(Session& session, const Link::Question& confirmViewOnly);

// Whether the register still accepts some changes, such as those of departments, while Z reports are pending.
bool mayChangeBeforeZReports(const Session& session);

}  // namespace configurator
