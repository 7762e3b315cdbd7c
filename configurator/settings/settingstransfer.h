#pragma once

#include "configurator/core/mover.h"
#include "configurator/settings/parameterfile.h"

// The settings files as steps of a whole transfer; receipt/headertransfer.h has the two that hold the receipt's header.
namespace configurator {

template <ParameterKind kind>
bool isWholeFile(Session& session) {
  return ParameterFile::open(kind, session.configurationFolder).isWhole();
}

extern const Mover flagsMover;
extern const Mover datesMover;
extern const Mover totalizersMover;

// What follows them in an upload.
extern const Mover lateDescriptorsMover;  // those that a register takes only when it has its numbers
extern const Mover newHeaderMover;        // tells a register that works that way to take its new receipt header

}  // namespace configurator
