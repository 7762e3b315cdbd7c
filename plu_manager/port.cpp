#include "plu_manager/port.h"

#include "common/installation.h"
#include "companion/link.h"
#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/textfile.h"

namespace plu_manager {
namespace {

constexpr const char* defaultSettings = "9600,n,8,1";

QString ownPortFilePath() {
  return platform::programFolder() + "/Ser_conf.ini";
}

PortSettings serialPortWithDefaults(int number, const QString& settings) {
  PortSettings port;
  port.number = number == 0 ? 1 : number;
  port.connectionSettings = settings.isEmpty() ? defaultSettings : settings;
  return port;
}

QString parityDigitToLetter(const QString& parity) {
  const qsizetype digit = QStringList{"0", "1", "2"}.indexOf(parity);
  return digit < 0 ? parity : QStringList{"n", "o", "e"}[digit];
}

}  // namespace

std::optional<PortSettings> readSuitePortFile() {
  const QString path = common::portSettingsPath();
  if (!platform::fileExists(path))
    return {};
  const PortSettings port = companion::portSettings(path);
  if (port.isUsb() || port.isLan())
    return port;
  const QStringList fields{port.baudRate, parityDigitToLetter(port.parity), port.dataBits, port.stopBits};
  const bool isComplete = port.number != 0 && !fields.contains(QString());
  return isComplete ? serialPortWithDefaults(port.number, fields.join(u',')) : serialPortWithDefaults(0, {});
}

std::optional<PortSettings> readOwnPortFile() {
  if (!platform::fileExists(ownPortFilePath()))
    return {};
  const QStringList lines = platform::readLines(ownPortFilePath());
  return serialPortWithDefaults(platform::roundToInt16(platform::leadingNumber(lines.value(0))), lines.value(1));
}

void writeOwnPortFile(const PortSettings& port) {
  platform::writeLines(ownPortFilePath(), {QString::number(port.number), port.connectionSettings});
}

}  // namespace plu_manager
