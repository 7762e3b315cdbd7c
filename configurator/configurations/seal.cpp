#include "configurator/configurations/seal.h"

#include <QDateTime>

#include "configurator/core/checksum.h"
#include "configurator/core/datafiles.h"

namespace configurator {
namespace {

constexpr qsizetype crcLength = 4;

constexpr qsizetype ModelloEcr = 0;
constexpr qsizetype DataCreazione = 32;
constexpr qsizetype DataModifica = 38;
constexpr qsizetype VersioneFile = 44;

QString today() {
  return QDate::currentDate().toString("ddMMyy");
}

}  // namespace

double now() {
  return QDateTime::currentDateTime().toString("ddMMyyhhmm").toDouble();
}

double stampOf(const platform::RecordFile& file, qsizetype stampPlace) {
  return file.at(stampPlace, stampLength).real(0);
}

bool isIntact(const platform::RecordFile& file, qsizetype stampPlace) {
  const QString Crc = file.at(stampPlace + stampLength, crcLength).text(0, crcLength);
  return checksumOf(file, Crc) == Crc;
}

bool isIntact(const Session& session, const DataFile& file) {
  return isIntact(platform::RecordFile::open(file.path(session)), file.stampPlace(session));
}

void seal(platform::RecordFile& file, qsizetype stampPlace) {
  platform::Record Crc(crcLength, ' ');
  file.setAt(stampPlace + stampLength, Crc);
  Crc.setText(0, crcLength, checksumOf(file));
  file.setAt(stampPlace + stampLength, Crc);
}

void beginHeader(platform::Record& header, const QString& model) {
  header.setText(ModelloEcr, 16, model);
  header.setText(DataCreazione, 6, today());
  header.setText(DataModifica, 6, today());
  header.setText(VersioneFile, 2, u"01");
}

platform::Record settingsHeader(const RegisterFacts& facts, const QString& version, int items) {
  constexpr qsizetype identity = 16;
  constexpr qsizetype NumeroRecord = 46;
  constexpr qsizetype stampPlace = 68;
  platform::Record header(stampPlace + stampLength + crcLength, ' ');
  beginHeader(header, facts.linkedModel);
  header.setText(identity, 16, facts.identity);
  header.setText(VersioneFile, 2, version);
  header.setWord(NumeroRecord, static_cast<qint16>(items));
  header.setReal(stampPlace, now());
  return header;
}

void setDayOfChange(platform::RecordFile& file) {
  platform::Record date(6);
  date.setText(0, date.length(), today());
  file.setAt(DataModifica, date);
}

QDate dayOfCreation(const platform::RecordFile& file) {
  const QString date = file.at(DataCreazione, 6).text(0, 6);
  return QDate::fromString(date.first(4) + "20" + date.last(2), "ddMMyyyy");
}

}  // namespace configurator
