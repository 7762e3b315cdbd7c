#include "plu_manager/port.h"

#include "common/installation.h"
#include "companion/link.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace plu_manager {
namespace {

constexpr const char* usualSettings = "9600,n,8,1";

QString ownFile() {
  return platform::programFolder() + "/Ser_conf.ini";
}

PortSettings serialPort(int number, const QString& settings) {
  PortSettings port;
  port.number = number == 0 ? 1 : number;
  port.settings = settings.isEmpty() ? usualSettings : settings;
  return port;
}

QString parityLetter(const QString& parity) {
  const qsizetype digit = QStringList{"0", "1", "2"}.indexOf(parity);
  return digit < 0 ? parity : QStringList{"n", "o", "e"}[digit];
}

}  // namespace

std::optional<PortSettings> readSuitePort() {
  const QString file = common::portFile();
  if (!platform::fileExists(file))
    return {};
  const PortSettings port = companion::portSettings(file);
  if (port.usb() || port.lan())
    return port;
  const QStringList fields{port.baudRate, parityLetter(port.parity), port.dataBits, port.stopBits};
  const bool isWhole = port.number != 0 && !fields.contains(QString());
  return isWhole ? serialPort(port.number, fields.join(u',')) : serialPort(0, {});
}

std::optional<PortSettings> readOwnPort() {
  if (!platform::fileExists(ownFile()))
    return {};
  const QStringList lines = platform::readLines(ownFile());
  return serialPort(platform::toInt16(platform::leadingNumber(lines.value(0))), lines.value(1));
}

void writeOwnPort(const PortSettings& port) {
  platform::writeLines(ownFile(), {QString::number(port.number), port.settings});
}

}  // namespace plu_manager
