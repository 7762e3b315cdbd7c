#pragma once

#include "configurator/core/session.h"

// What happens when the register goes off line. During a transfer the program tells the user where things stand, closes
// the link, removes the new configuration that an interrupted download has begun, and ends.
namespace configurator {

[[noreturn]] void endProgramOnLostLink(Session& session);

// Called when the key on the register has been turned. Outside a transfer, an off position counts as a dropped line:
// the user can go on once the key is turned back.
void reactToKeyLock(Session& session, int position);

}  // namespace configurator
