#pragma once

#include "configurator/core/mover.h"
#include "configurator/settings/parameterfile.h"

// The functions that transfer the settings files with flags, dates and totalizers. Those for the files with texts and
// numbers are in receipt/headertransfer.h, because these files contain the receipt's header.
namespace configurator {

template <ParameterKind kind>
bool isSettingsFileComplete(Session& session) {
  return ParameterFile::open(kind, session.configurationFolder).isComplete();
}

extern const Mover flagsMover;
extern const Mover datesMover;
extern const Mover totalizersMover;

// The last steps in an upload of the settings.
extern const Mover resentTextParametersMover;
extern const Mover newHeaderMover;  // makes the register apply its new receipt header, if it needs a command for this

}  // namespace configurator
