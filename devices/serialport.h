#pragma once

#include <QString>
#include <memory>

#include "platform/errors.h"

class QSerialPort;

// Serial ports by their number, with settings such as "9600,N,8,1".
namespace devices {

// The port is there, but somebody else has it or this user may not have it.
class PortRefused : public platform::RunTimeError {
 public:
  PortRefused() : RunTimeError(platform::ErrorNumber::DeviceUnavailable) {}
};

// What [SERIAL DEVICES] of TolvIta.ini names for the number, else the system's own port of that number.
QString serialDevice(int number);

// Both fail with DeviceUnavailable.
std::unique_ptr<QSerialPort> openSerial(const QString& device, const QString& settings);
void applySettings(QSerialPort& port, const QString& settings);

}  // namespace devices
