#include "configurator/configurations/validity.h"

#include "configurator/core/datafiles.h"
#include "platform/errors.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr int recordCount = 40;

constexpr qsizetype presenceOffset = 0;
constexpr qsizetype numberOffset = 1;
constexpr qsizetype stampOffset = 3;
constexpr qsizetype recordLength = 11;

Record makeRecord(int number, const ValidityEntry& entry) {
  Record record(recordLength);
  record.setText(presenceOffset, 1, entry.isPresent ? u"1" : u"0");
  record.setText(numberOffset, 2, QString::number(number).rightJustified(2, u'0'));
  record.setReal(stampOffset, entry.stamp);
  return record;
}

void checkRecordNumber(int number) {
  if (number < 1 || number > recordCount)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
}

}  // namespace

void createEmptyValidityFile(const QString& folder) {
  RecordFile file = RecordFile::createInMemory(datafiles::validityPathIn(folder));
  for (int number = 1; number <= recordCount; ++number)
    file.setRecord(number, makeRecord(number, {}));
  file.save();
}

ValidityEntry readValidityEntry(const QString& folder, int validityRecord) {
  checkRecordNumber(validityRecord);
  const Record record = RecordFile::loadOrEmpty(datafiles::validityPathIn(folder)).record(validityRecord, recordLength);
  return {.isPresent = record.paddedText(presenceOffset, 1) == u"1", .stamp = record.real(stampOffset)};
}

void writeValidityEntry(const QString& folder, int validityRecord, double stamp) {
  RecordFile file = openValidityFile(folder);
  setValidityEntry(file, validityRecord, stamp);
  file.save();
}

RecordFile openValidityFile(const QString& folder) {
  return RecordFile::loadOrEmpty(datafiles::validityPathIn(folder));
}

void setValidityEntry(RecordFile& validityFile, int validityRecord, double stamp) {
  checkRecordNumber(validityRecord);
  validityFile.setRecord(validityRecord, makeRecord(validityRecord, {.isPresent = true, .stamp = stamp}));
}

void clearValidityEntry(RecordFile& validityFile, int validityRecord) {
  checkRecordNumber(validityRecord);
  validityFile.setRecord(validityRecord, makeRecord(validityRecord, {}));
}

}  // namespace configurator
