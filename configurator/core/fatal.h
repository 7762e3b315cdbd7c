#pragma once

#include "configurator/core/session.h"

// The two ends that the program cannot put off. Each tells the user where things stand, closes the link and removes
// what an interrupted download left behind.
namespace configurator {

[[noreturn]] void endOnLostLink(Session& session);  // the link broke within a transfer

// The register's key was turned. An off position ends a transfer, and the program with it; for everybody else the line
// has dropped.
void reactToKey(Session& session, int position);

}  // namespace configurator
