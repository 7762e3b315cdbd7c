#pragma once

#include <initializer_list>

#include "common/installation.h"
#include "common/settings.h"
#include "devices/controls.h"

// The link to the register, as the logo loader, the PLU manager and the memory tools use it.
namespace companion {

QString modelFromCommandLine();  // the command line in capitals

// The port that the file names. If the port is USB and the file names no product, the default product is used. If the
// file is missing or the port's number is too large, the port is COM1.
common::PortSettings portSettings(const QString& iniFile = common::portSettingsPath());

// Returns false if the port cannot be opened. Every command on the channel then returns LinkLost at once, so a tool
// can go on as with a register that does not answer.
bool openPort(devices::Channel& channel, const common::PortSettings& port);

// Opens the controls in turn, and stops as soon as the register is busy or does not answer. Returns the result of the
// last attempt to open a control.
devices::ResultCode openControls(devices::Channel& channel, std::initializer_list<devices::DeviceControl*> controls);
void closeLink(devices::Channel& channel, std::initializer_list<devices::DeviceControl*> controls);

using devices::isNoAnswer;

}  // namespace companion
