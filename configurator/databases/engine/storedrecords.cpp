#include "configurator/databases/engine/storedrecords.h"

#include "configurator/configurations/seal.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/files.h"

namespace configurator {
namespace {

using platform::Record;
using platform::RecordFile;

constexpr char refusedMark = '?';  // in the last byte of a refused record; no field uses that byte

}  // namespace

QString sideFilePath(const Session& session, const Database& database) {
  return session.configurationFolder + '/' + database.dataFile.sideFileName();
}

bool sideFileExists(const Session& session, const Database& database) {
  return database.dataFile.sideFileExtension != nullptr && platform::fileExists(sideFilePath(session, database));
}

bool resetStock(const QString& folder, const Database& database) {
  const DataFile& dataFile = database.dataFile;
  const Field& stock =
      *std::ranges::find_if(database.fields, [](const Field& field) { return field.content.changesWithSales; });
  RecordFile file = RecordFile::loadOrEmpty(dataFile.pathIn(folder));
  // The new checksum would make a damaged file pass for an intact one.
  if (!isIntact(file, dataFile.defaultStampOffset) ||
      !hasField(formatFromHeader(database, file.at(0, database.headerLength())), stock))
    return false;
  const bool isInSideFile = stock.location.file == Location::File::Side;
  if (isInSideFile)
    file = RecordFile::loadOrEmpty(folder + '/' + dataFile.sideFileName());
  const QByteArray oldContent = file.content();
  Record zero(stock.location.width);
  zero.setText(0, zero.length(), u"0");
  for (int number = 1; database.recordOffset(number + 1) <= file.sizeInBytes(); ++number)
    if (const qsizetype offset = database.recordOffset(number);
        !isBlankOrZero(storedText(stock, file.at(offset, database.fileLayout.recordLength))))
      file.setAt(offset + stock.location.offset, zero);
  if (file.content() == oldContent)
    return false;
  if (!isInSideFile)
    updateChecksum(file, dataFile.defaultStampOffset);
  file.save();
  return true;
}

void markDownloadFailed(Record& record) {
  record.setText(record.length() - 1, 1, QString(QLatin1Char(refusedMark)));
}

bool downloadFailed(const Record& record) {
  return record.bytes().endsWith(refusedMark);
}

StoredRecords::StoredRecords(const Session& session, const Database& database)
    : database_(database),
      dataFile_(RecordFile::load(database.dataFile.path(session))),
      sideFile_(sideFileExists(session, database) ? std::optional(RecordFile::load(sideFilePath(session, database)))
                                                  : std::nullopt),
      format_(formatFromHeader(database, dataFile_.at(0, database.headerLength()))) {}

bool StoredRecords::isFileComplete() const {
  const qsizetype length = database_.recordOffset(static_cast<int>(recordAddresses(database_, format_).size()) + 1);
  const auto isComplete = [&](const RecordFile& file) {
    return file.sizeInBytes() >= length && file.sizeInBytes() % database_.fileLayout.recordLength == 0;
  };
  return isComplete(dataFile_) && (!sideFile_ || isComplete(*sideFile_));
}

bool StoredRecords::isSendable(const Field& field) const {
  return field.sent != Sent::Never && (sideFile_ || field.location.file == Location::File::Data);
}

QString StoredRecords::text(int recordNumber, const Field& field) const {
  const bool isInSideFile = field.location.file == Location::File::Side;
  if (isInSideFile && !sideFile_)
    return {};
  return storedText(field, (isInSideFile ? *sideFile_ : dataFile_)
                               .at(database_.recordOffset(recordNumber), database_.fileLayout.recordLength));
}

QStringList StoredRecords::sendableTexts(int recordNumber) const {
  const Record record = dataRecord(recordNumber);
  const Record sideRecord =
      sideFile_ ? sideFile_->at(database_.recordOffset(recordNumber), database_.fileLayout.recordLength) : Record();
  if (record.bytes() == lastRead_.record.bytes() && sideRecord.bytes() == lastRead_.sideRecord.bytes())
    return lastRead_.texts;
  QStringList texts;
  texts.reserve(std::ssize(database_.fields));
  for (const Field& field : database_.fields)
    if (isSendable(field))
      texts += storedText(field, field.location.file == Location::File::Side ? sideRecord : record);
  lastRead_ = {record, sideRecord, texts};
  return texts;
}

bool StoredRecords::downloadFailed(int recordNumber) const {
  return configurator::downloadFailed(dataRecord(recordNumber));
}

bool StoredRecords::hasBalance(int recordNumber) const {
  const int length = database_.fileLayout.recordLength;
  const Record state = dataFile_.at(database_.recordOffset(recordNumber) + length, length);
  return std::ranges::any_of(database_.stateFields, [&state](const Field& field) {
    const bool isAmount = field.content.decimals != nullptr;
    return isAmount && !isBlankOrZero(storedText(field, state));
  });
}

}  // namespace configurator
