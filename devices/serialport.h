#pragma once

#include <QString>
#include <memory>

#include "platform/errors.h"

class QSerialPort;

// Serial ports by their number, with settings such as "9600,N,8,1".
namespace devices {

// The port exists, but another program uses it or this user has no right to it.
class PortAccessDenied : public platform::RunTimeError {
 public:
  PortAccessDenied() : RunTimeError(platform::ErrorNumber::DeviceUnavailable) {}
};

// The device that [SERIAL DEVICES] of TolvIta.ini names for the port number, else the system's own port of that number.
QString serialDevice(int comNumber);

// openSerial() and applySettings() throw DeviceUnavailable if they fail.
std::unique_ptr<QSerialPort> openSerial(const QString& device, const QString& settings);
void applySettings(QSerialPort& port, const QString& settings);

}  // namespace devices
