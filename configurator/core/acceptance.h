#pragma once

#include <optional>

#include "configurator/core/link.h"

namespace configurator {

// Decides whether the program may work on the register that has just been identified; nothing when it may. Throws
// Silence.
std::optional<Link::Refusal> acceptRegister(Session& session, const Link::Question& viewOnly);

bool keepsSomeOpen(const Session& session);  // for changes, while reports are pending

}  // namespace configurator
