#include "configurator/configurations/seal.h"

#include <QDateTime>

#include "configurator/core/checksum.h"
#include "configurator/core/datafiles.h"

namespace configurator {
namespace {

constexpr qsizetype checksumLength = 4;

constexpr qsizetype modelOffset = 0;
constexpr qsizetype creationDateOffset = 32;
constexpr qsizetype changeDateOffset = 38;
constexpr qsizetype versionOffset = 44;

QString today() {
  return QDate::currentDate().toString("ddMMyy");
}

}  // namespace

double currentStamp() {
  return QDateTime::currentDateTime().toString("ddMMyyhhmm").toDouble();
}

double stampOf(const platform::RecordFile& file, qsizetype stampOffset) {
  return file.at(stampOffset, stampLength).real(0);
}

bool isIntact(const platform::RecordFile& file, qsizetype stampOffset) {
  const QString checksum = file.at(stampOffset + stampLength, checksumLength).paddedText(0, checksumLength);
  return checksumOf(file, checksum) == checksum;
}

bool isIntact(const Session& session, const DataFile& file) {
  return isIntact(platform::RecordFile::load(file.path(session)), file.stampOffset(session));
}

void updateChecksum(platform::RecordFile& file, qsizetype stampOffset) {
  platform::Record checksum(checksumLength, ' ');
  file.setAt(stampOffset + stampLength, checksum);
  checksum.setText(0, checksumLength, checksumOf(file));
  file.setAt(stampOffset + stampLength, checksum);
}

void writeHeaderStart(platform::Record& header, const QString& model) {
  header.setText(modelOffset, 16, model);
  header.setText(creationDateOffset, 6, today());
  header.setText(changeDateOffset, 6, today());
  header.setText(versionOffset, 2, u"01");
}

platform::Record settingsHeader(const RegisterFacts& registerFacts, const QString& version, int itemCount) {
  constexpr qsizetype firmwareVersionOffset = 16;
  constexpr qsizetype itemCountOffset = 46;
  constexpr qsizetype stampOffset = 68;
  platform::Record header(stampOffset + stampLength + checksumLength, ' ');
  writeHeaderStart(header, registerFacts.linkedModel);
  header.setText(firmwareVersionOffset, 16, registerFacts.firmwareVersion);
  header.setText(versionOffset, 2, version);
  header.setWord(itemCountOffset, static_cast<qint16>(itemCount));
  header.setReal(stampOffset, currentStamp());
  return header;
}

void updateChangeDate(platform::RecordFile& file) {
  platform::Record date(6);
  date.setText(0, date.length(), today());
  file.setAt(changeDateOffset, date);
}

QDate creationDate(const platform::RecordFile& file) {
  const QString date = file.at(creationDateOffset, 6).paddedText(0, 6);
  return QDate::fromString(date.first(4) + "20" + date.last(2), "ddMMyyyy");
}

}  // namespace configurator
