#include "companion/link.h"

#include "common/usbproducts.h"
#include "platform/errors.h"
#include "platform/program.h"

namespace companion {

QString chosenMachine() {
  return platform::commandLine().toUpper();
}

common::ParametriPorta portSettings(const QString& iniFile) {
  try {
    common::ParametriPorta port = common::readPortSettings(iniFile);
    if (port.usb() && port.ImpostazioniPorta.isEmpty())
      port.ImpostazioniPorta = common::defaultProduct;
    return port;
  } catch (const platform::RunTimeError&) {
    return {};
  }
}

bool openPort(devices::BoxC& channel, const common::ParametriPorta& port) {
  channel.setCommPort(port.NumeroPorta);
  channel.setSettings(port.ImpostazioniPorta);
  try {
    channel.open();
  } catch (const platform::RunTimeError&) {
    return false;
  }
  return true;
}

int openControls(devices::BoxC& channel, std::initializer_list<devices::Control*> controls) {
  int result = 0;
  for (devices::Control* control : controls) {
    result = control->DevOpen(channel);
    if (isSilence(result)) {
      control->DevClose();
      break;
    }
  }
  return result;
}

void closeLink(devices::BoxC& channel, std::initializer_list<devices::Control*> controls) {
  for (devices::Control* control : controls)
    control->DevClose();
  channel.close();
}

}  // namespace companion
