#include "configurator/configurations/validity.h"

#include "configurator/core/datafiles.h"
#include "platform/errors.h"
#include "platform/recordfile.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr int records = 40;

// RecordConfInfo
constexpr qsizetype Flag = 0;
constexpr qsizetype Numero = 1;
constexpr qsizetype Valore = 3;
constexpr qsizetype length = 11;

Record recordOf(int number, const Validity& validity) {
  Record record(length);
  record.setText(Flag, 1, validity.present ? u"1" : u"0");
  record.setText(Numero, 2, QString::number(number).rightJustified(2, u'0'));
  record.setReal(Valore, validity.stamp);
  return record;
}

void check(int number) {
  if (number < 1 || number > records)
    throw platform::RunTimeError(platform::ErrorNumber::OutOfRange);
}

}  // namespace

void createValidity(const QString& folder) {
  RecordFile file = RecordFile::create(datafiles::validityIn(folder));
  for (int number = 1; number <= records; ++number)
    file.setRecord(number, recordOf(number, {}));
  file.save();
}

Validity readValidity(const QString& folder, int number) {
  check(number);
  const Record record = RecordFile::openOrEmpty(datafiles::validityIn(folder)).record(number, length);
  return {.present = record.text(Flag, 1) == u"1", .stamp = record.real(Valore)};
}

void writeValidity(const QString& folder, int number, double stamp) {
  RecordFile file = openValidity(folder);
  setValidity(file, number, stamp);
  file.save();
}

RecordFile openValidity(const QString& folder) {
  return RecordFile::openOrEmpty(datafiles::validityIn(folder));
}

void setValidity(RecordFile& validity, int number, double stamp) {
  check(number);
  validity.setRecord(number, recordOf(number, {.present = true, .stamp = stamp}));
}

void clearValidity(RecordFile& validity, int number) {
  check(number);
  validity.setRecord(number, recordOf(number, {}));
}

}  // namespace configurator
