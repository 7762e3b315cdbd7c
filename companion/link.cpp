#include "companion/link.h"

#include "common/usbproducts.h"
#include "platform/errors.h"
#include "platform/program.h"

namespace companion {

QString modelFromCommandLine() {
  return platform::commandLineArguments().toUpper();
}

common::PortSettings portSettings(const QString& iniFile) {
  try {
    common::PortSettings port = common::readPortSettings(iniFile);
    if (port.isUsb() && port.connectionSettings.isEmpty())
      port.connectionSettings = common::defaultProductId;
    return port;
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

bool openPort(devices::Channel& channel, const common::PortSettings& port) {
  channel.setPortNumber(port.number);
  channel.setConnectionString(port.connectionSettings);
  try {
    channel.open();
  } catch (const platform::RunTimeError&) {
    return false;
  }
  return true;
}

devices::ResultCode openControls(devices::Channel& channel, std::initializer_list<devices::DeviceControl*> controls) {
  int result = 0;
  for (devices::DeviceControl* control : controls) {
    result = control->open(channel);
    if (isNoAnswer(result)) {
      control->close();
      break;
    }
  }
  return result;
}

void closeLink(devices::Channel& channel, std::initializer_list<devices::DeviceControl*> controls) {
  for (devices::DeviceControl* control : controls)
    control->close();
  channel.close();
}

}  // namespace companion
