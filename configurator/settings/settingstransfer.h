#pragma once

#include "configurator/core/mover.h"
#include "configurator/settings/parameterfile.h"

// The functions that transfer the settings files; a Mover has those for one file. The movers of the two files that
// contain the receipt's header are in receipt/headertransfer.h.
namespace configurator {

template <ParameterKind kind>
bool isWholeFile(Session& session) {
  return ParameterFile::open(kind, session.configurationFolder).isWhole();
}

extern const Mover flagsMover;
extern const Mover datesMover;
extern const Mover totalizersMover;

// The last steps in an upload of the settings.
extern const Mover lateDescriptorsMover;  // sends some texts again, now that the register has all other settings
extern const Mover newHeaderMover;  // makes the register apply its new receipt header, if it needs a command for this

}  // namespace configurator
