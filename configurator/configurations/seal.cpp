#include "configurator/configurations/seal.h"

#include <QDateTime>

#include "configurator/core/checksum.h"

namespace configurator {
namespace {

constexpr qsizetype crcLength = 4;

}  // namespace

double now() {
  return QDateTime::currentDateTime().toString("ddMMyyhhmm").toDouble();
}

double DataOraFile(const platform::RecordFile& file, qsizetype stampPlace) {
  return file.at(stampPlace, stampLength).real(0);
}

bool isIntact(const platform::RecordFile& file, qsizetype stampPlace) {
  const QString Crc = file.at(stampPlace + stampLength, crcLength).text(0, crcLength);
  return ELABORAZIONECRC(file, Crc) == Crc;
}

void seal(platform::RecordFile& file, qsizetype stampPlace) {
  platform::Record Crc(crcLength, ' ');
  file.setAt(stampPlace + stampLength, Crc);
  Crc.setText(0, crcLength, ELABORAZIONECRC(file));
  file.setAt(stampPlace + stampLength, Crc);
}

void setDataModifica(platform::RecordFile& file) {
  platform::Record today(6);
  today.setText(0, today.length(), QDate::currentDate().toString("ddMMyy"));
  file.setAt(38, today);
}

}  // namespace configurator
