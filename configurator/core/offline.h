#pragma once

#include "configurator/core/session.h"

// What the program does when the register goes off line. If this happens during a transfer, the program tells the user,
// closes the link, removes the new configuration that an interrupted download has begun, and ends.
namespace configurator {

[[noreturn]] void endProgramOnLostLink(Session& session);

// Called when the register reports a new position of its key lock. If the key was turned off, the line is closed, and
// the user can go on once the key is turned back. During a transfer, the program ends instead.
void reactToKeyLockPosition(Session& session, int position);

}  // namespace configurator
