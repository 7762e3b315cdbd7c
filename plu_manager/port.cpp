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

ParametriPorta serialPort(int number, const QString& settings) {
  ParametriPorta port;
  port.NumeroPorta = number == 0 ? 1 : number;
  port.ImpostazioniPorta = settings.isEmpty() ? usualSettings : settings;
  return port;
}

QString parityLetter(const QString& parity) {
  const qsizetype digit = QStringList{"0", "1", "2"}.indexOf(parity);
  return digit < 0 ? parity : QStringList{"n", "o", "e"}[digit];
}

}  // namespace

std::optional<ParametriPorta> LEGGIINIFILE() {
  const QString file = common::portFile();
  if (!platform::fileExists(file))
    return {};
  const ParametriPorta port = companion::portSettings(file);
  if (port.usb() || port.lan())
    return port;
  const QStringList fields{port.BaudRate, parityLetter(port.Parity), port.BitData, port.BitStop};
  const bool isWhole = port.NumeroPorta != 0 && !fields.contains(QString());
  return isWhole ? serialPort(port.NumeroPorta, fields.join(u',')) : serialPort(0, {});
}

std::optional<ParametriPorta> readOwnPort() {
  if (!platform::fileExists(ownFile()))
    return {};
  const QStringList lines = platform::readLines(ownFile());
  return serialPort(platform::toInt16(platform::leadingNumber(lines.value(0))), lines.value(1));
}

void writeOwnPort(const ParametriPorta& port) {
  platform::writeLines(ownFile(), {QString::number(port.NumeroPorta), port.ImpostazioniPorta});
}

}  // namespace plu_manager
