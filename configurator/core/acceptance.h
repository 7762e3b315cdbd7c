#pragma once

#include <optional>

#include "configurator/core/link.h"

namespace configurator {

// Checks whether the program may work on the register that has just been identified. Returns nullopt if it may,
// otherwise the reason. confirmViewing asks the user whether a register with reports pending may be linked for viewing.
// Throws Silence.
std::optional<Link::Refusal> acceptRegister(Session& session, const Link::Question& confirmViewing);

bool allowsSomeChangesWhileReportsPending(const Session& session);

}  // namespace configurator
