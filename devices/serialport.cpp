#include "devices/serialport.h"

#include <QSerialPort>
#include <QSocketNotifier>
#include <algorithm>

#include "common/installation.h"
#include "platform/files.h"
#include "platform/inifile.h"

namespace devices {
namespace {

QSerialPort::Parity parity(const QString& letter) {
  if (letter == "E")
    return QSerialPort::EvenParity;
  if (letter == "O")
    return QSerialPort::OddParity;
  if (letter == "M")
    return QSerialPort::MarkParity;
  return letter == "S" ? QSerialPort::SpaceParity : QSerialPort::NoParity;
}

#ifdef Q_OS_UNIX
// Makes the port report an error and close as soon as its device is gone. Without this, QSerialPort takes such a device
// for one that sends nothing, and reads it again and again.
void watchForLoss(QSerialPort& port) {
  auto* notifier = new QSocketNotifier(port.handle(), QSocketNotifier::Exception, &port);
  const auto stop = [notifier] { notifier->setEnabled(false); };
  QObject::connect(&port, &QIODevice::aboutToClose, notifier, stop);
  QObject::connect(notifier, &QSocketNotifier::activated, notifier, stop);
  // Any request to a device that is gone fails, and the port reports that.
  QObject::connect(notifier, &QSocketNotifier::activated, &port, &QSerialPort::pinoutSignals);
  QObject::connect(notifier, &QSocketNotifier::activated, &port, &QSerialPort::close, Qt::QueuedConnection);
}
#endif

}  // namespace

QString serialDevice(int comNumber) {
  const QString iniPath = common::portSettingsPath();
  const QString device =
      platform::readIniValue(iniPath, QStringLiteral("SERIAL DEVICES"), QStringLiteral("COM%1").arg(comNumber));
  if (!device.isEmpty())
    return device;
#ifdef Q_OS_WIN
  return QStringLiteral("COM%1").arg(comNumber);
#else
  return QStringLiteral("/dev/ttyS%1").arg(comNumber - 1);
#endif
}

std::unique_ptr<QSerialPort> openSerial(const QString& device, const QString& settings) {
  auto port = std::make_unique<QSerialPort>(device);
  if (!port->open(QIODevice::ReadWrite)) {
    if (port->error() == QSerialPort::PermissionError)
      throw PortAccessDenied();
    throw platform::RunTimeError(platform::ErrorNumber::DeviceUnavailable);
  }
  applySettings(*port, settings);
  port->clear();  // drops bytes that came before the port was opened
#ifdef Q_OS_UNIX
  watchForLoss(*port);
#endif
  return port;
}

void applySettings(QSerialPort& port, const QString& settings) {
  const QStringList items = settings.toUpper().split(u',');
  const auto number = [&items](int index, int defaultValue) {
    const QString item = items.value(index).trimmed();
    return item.isEmpty() ? defaultValue : item.toInt();
  };
  const auto dataBits = static_cast<QSerialPort::DataBits>(std::clamp(number(2, 8), 5, 8));
  const bool isAccepted = port.setBaudRate(number(0, 9600)) && port.setParity(parity(items.value(1).trimmed())) &&
                          port.setDataBits(dataBits) &&
                          port.setStopBits(number(3, 1) == 2 ? QSerialPort::TwoStop : QSerialPort::OneStop);
  if (!isAccepted)
    throw platform::RunTimeError(platform::ErrorNumber::DeviceUnavailable);
}

}  // namespace devices
