#pragma once

#include "configurator/core/session.h"

// The register goes off line. Within a transfer that is the program's end: it tells the user where things stand, closes
// the link and removes what an interrupted download left behind.
namespace configurator {

[[noreturn]] void endOnLostLink(Session& session);  // the link broke within a transfer

// Somebody turned the register's key. Outside a transfer an off position is a line that has dropped, and the work goes
// on once the key is back.
void reactToKey(Session& session, int position);

}  // namespace configurator
