#pragma once

#include <initializer_list>

#include "common/installation.h"
#include "common/settings.h"
#include "devices/controls.h"

// How the tools beside the configurator find their register.
namespace companion {

QString chosenMachine();  // the command line in capitals

// As the file has them, with the usual product where USB names none. COM1 without the file, or with a port number
// that cannot be read.
common::PortSettings portSettings(const QString& iniFile = common::portFile());

// False when the port cannot be opened. Every call then ends at once as a lost link, so a tool may well go on and
// treat this like a register that does not answer.
bool openPort(devices::Channel& channel, const common::PortSettings& port);

// Opens one after the other and gives the result of the last. A register that is silent to one is not asked again.
int openControls(devices::Channel& channel, std::initializer_list<devices::Control*> controls);
void closeLink(devices::Channel& channel, std::initializer_list<devices::Control*> controls);

using devices::isSilence;

}  // namespace companion
