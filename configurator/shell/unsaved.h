#pragma once

#include "configurator/core/session.h"

namespace configurator {

// What the user wants to do although his changes are neither saved nor sent.
enum class Losing { ByLeaving, ByGoingOn };
bool mayDropChanges(const Session& session, Losing losing = Losing::ByLeaving);  // asks him

}  // namespace configurator
