#include "configurator/databases/barcodes/plufiles.h"

#include <cmath>

#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/commandwords.h"
#include "configurator/databases/descriptions/barcodeplu.h"
#include "configurator/databases/descriptions/sales.h"
#include "configurator/databases/engine/endmark.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/filetransaction.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace pluHeader;
using platform::ErrorNumber;
using platform::Record;
using platform::RecordFile;
using platform::RunTimeError;

const DataFile& pluDataFile = datafiles::barCodePlu;

// Positions in the header of the data file. Further positions are in pluHeader.
constexpr Location registerModel{0, 16};
constexpr Location registerFirmwareVersion{16, 16};
constexpr Location fileVersion{44, 2};
constexpr Location reserved{96, 5};
constexpr Location stockFlag{199, 1};
constexpr Location dataMatrixFlag{200, 10};  // including the blanks at the end of the record

// Places in a PLU's records that are not among the fields of barCodePlu. The first three are in the data file,
// Descr.PEX, the last two in its side file, Descr.PE1.
constexpr Location barCode{24, 40};
constexpr Location barCodeType{64, 2};
constexpr Location deletionMark{209, 1};
constexpr Location longCode{12, 100};
constexpr Location reservedInSideFile{112, 98};

qsizetype recordOffset(int recordNumber) {
  return barCodePlu.recordOffset(recordNumber);
}

QString paddedTextAt(const Record& record, Location location) {
  return record.paddedText(location.offset, location.width);
}

QString trimmedTextAt(const Record& record, Location location) {
  return platform::trimBlanks(paddedTextAt(record, location));
}

void setText(Record& record, Location location, QStringView text) {
  record.setText(location.offset, location.width, text);
}

void setHeaderText(RecordFile& file, Location location, QStringView text) {
  Record bytes(location.width);
  bytes.setText(0, location.width, text);
  file.setAt(location.offset, bytes);
}

Record makeHeader(const QString& model, const QString& firmwareVersion, bool supportsDataMatrix) {
  Record header(pluRecordLength);
  writeHeaderStart(header, model);
  setText(header, registerFirmwareVersion, firmwareVersion);
  setText(header, reserved, u"00000");
  setText(header, pluHeader::pluCount, u"0");
  setText(header, stockFlag, u"0");
  setText(header, dataMatrixFlag, supportsDataMatrix ? u"1" : u"0");
  return header;
}

void setNonEmptyFields(Record& record, Location::File file, const Plu& plu) {
  for (qsizetype index = 0; const Field& field : barCodePlu.fields) {
    if (const QString& text = plu.texts[index++]; field.location.file == file && !text.isEmpty())
      setText(record, field.location, text);
  }
}

void setFields(Record& record, Location::File file, const Plu& plu) {
  for (qsizetype index = 0; const Field& field : barCodePlu.fields) {
    if (field.location.file == file)
      setText(record, field.location, encodedText(field, plu.texts.value(index)));
    ++index;
  }
}

QString sideFilePath(const QString& folder) {
  return folder + '/' + pluDataFile.sideFileName();
}

}  // namespace

QString PluFiles::path(const QString& folder) {
  return pluDataFile.pathIn(folder);
}

qsizetype PluFiles::maxCodeLength(CodeType type) {
  return (type == CodeType::DataMatrix ? longCode : barCode).width;
}

PluFiles::PluFiles(const QString& folder) : folder_(folder), dataFile_(RecordFile::load(path(folder))) {
  count_ = formatFromHeader(barCodePlu, dataFile_.record(1, pluRecordLength)).counts.front();
  if (platform::fileExists(sideFilePath(folder)))
    sideFile_ = RecordFile::load(sideFilePath(folder));
  // The side file, Descr.PE1, ends with the last record that was written to it. It may therefore have fewer records
  // than the data file, and is only refused if it ends within a record.
  const auto endsWithinRecord = [](const RecordFile& file) { return file.sizeInBytes() % pluRecordLength != 0; };
  if (count_ < 0 || dataFile_.sizeInBytes() < recordOffset(count_ + 1) || endsWithinRecord(dataFile_) ||
      (sideFile_ && endsWithinRecord(*sideFile_)))
    throw RunTimeError(ErrorNumber::PastEndOfFile);
}

PluFiles::PluFiles(const Session& session, const RegisterDatabase& registerDatabase)
    : folder_(session.configurationFolder), dataFile_(RecordFile::createInMemory(path(folder_))) {
  const bool hasStock = hasField(registerDatabase.format, barCodePlu.fields[pluField::stock]);
  Record header = makeHeader(session.registerFacts.linkedModel, session.registerFacts.firmwareVersion,
                             registerDatabase.supportsDataMatrix);
  setText(header, formatName, registerDatabase.format.name);
  header.setReal(memoryUsedOffset, registerDatabase.memoryUsed);
  dataFile_.setRecord(1, header);
  dataFile_.setRecord(2, Record(pluRecordLength));
  setFormat(registerDatabase.format);
  if (!hasStock && !registerDatabase.supportsDataMatrix)
    return;
  sideFile_ = RecordFile::createInMemory(sideFilePath(folder_));
  sideFile_->setRecord(1, dataFile_.record(1, pluRecordLength));
  sideFile_->setRecord(2, Record(QByteArray(longCode.offset, ' ') + QByteArray(longCode.width, '\0') +
                                 QByteArray(reservedInSideFile.width, ' ')));
}

QString PluFiles::model() const {
  return trimmedTextAt(dataFile_.record(1, pluRecordLength), registerModel);
}

bool PluFiles::comeFrom(const QString& linkedModel, const QString& firmwareVersion) const {
  constexpr int length = registerModel.width + registerFirmwareVersion.width;
  return dataFile_.at(0, length).bytes() == makeHeader(linkedModel, firmwareVersion, false).bytes().first(length);
}

Format PluFiles::format() const {
  Format format = formatFromHeader(barCodePlu, dataFile_.record(1, pluRecordLength));
  const Record totalsRecord = dataFile_.record(2, pluRecordLength);
  for (int index = 0; int& length : format.lengthsOfTotals)
    length = totalsRecord.word(2 * index++);
  format.counts = {count_};
  return format;
}

void PluFiles::setFormat(const Format& format) {
  Record header = dataFile_.record(1, pluRecordLength);
  for (int index = 0; const int number : format.formatNumbers)
    header.setWord(offsetOfFormatNumber(index++), platform::roundToInt16(number));
  setText(header, stockFlag, hasField(format, barCodePlu.fields[pluField::stock]) ? u"1" : u"0");
  Record totalsRecord = dataFile_.record(2, pluRecordLength);
  for (int index = 0; const int number : format.lengthsOfTotals)
    totalsRecord.setWord(2 * index++, platform::roundToInt16(number));
  dataFile_.setRecord(1, header);
  dataFile_.setRecord(2, totalsRecord);
}

bool PluFiles::hasNewOrDeletedPlu() const {
  return platform::leadingInteger(paddedTextAt(dataFile_.record(1, pluRecordLength), fileVersion)) == 2;
}

int PluFiles::liveCount() const {
  int count = 0;
  for (int recordNumber = 1; recordNumber <= count_; ++recordNumber)
    count += isDeleted(recordNumber) ? 0 : 1;
  return count;
}

bool PluFiles::formatHasStock() const {
  return dataFile_.content().at(stockFlag.offset) == '1';
}

bool PluFiles::hasLostDataMatrixCodes() const {
  for (int recordNumber = 1; recordNumber <= count_; ++recordNumber)
    if (const PluKey pluKey = key(recordNumber); pluKey.isDataMatrix() && !pluKey.hasCode() && !isDeleted(recordNumber))
      return true;
  return false;
}

double PluFiles::memoryUsed() const {
  return dataFile_.record(1, pluRecordLength).real(memoryUsedOffset);
}

double PluFiles::memoryNeeded() const {
  if (const double memory = memoryUsed(); memory > 0)
    return count_ == 0 ? memory : memory * liveCount() / count_;
  // A register needs a byte for each letter of the longest description, and for each two digits of a code or a price.
  constexpr int codeBytes = 7;
  const Format pluFormat = format();
  const int descriptionBytes =
      std::min(descriptionLength(barCodePlu, pluFormat), barCodePlu.fields[pluField::description].location.width);
  const int priceBytes = pluFormat.formatNumberAt(contents::priceCountPosition) *
                         pluFormat.formatNumberAt(barCodePlu.formatTable.amountDigitsPosition) / 2;
  return double(liveCount()) * (descriptionBytes + codeBytes + priceBytes);
}

PluKey PluFiles::readKey(int recordNumber, const Record& record) const {
  PluKey key{.type = trimmedTextAt(record, barCodeType), .code = {}};
  if (sideFile_ && key.isDataMatrix())
    key.code = withoutEndMark(paddedTextAt(sideFile_->at(recordOffset(recordNumber), pluRecordLength), longCode));
  if (key.code.isEmpty())
    key.code = withoutEndMark(paddedTextAt(record, barCode));
  return key;
}

QString PluFiles::code(int recordNumber) const {
  return key(recordNumber).code;
}

PluKey PluFiles::key(int recordNumber) const {
  return readKey(recordNumber, dataFile_.at(recordOffset(recordNumber), pluRecordLength));
}

bool PluFiles::isDeleted(int recordNumber) const {
  return dataFile_.content().at(recordOffset(recordNumber) + deletionMark.offset) == 'D';
}

QString PluFiles::stock(int recordNumber) const {
  return isInSideFile(recordNumber) ? storedText(barCodePlu.fields[pluField::stock],
                                                 sideFile_->at(recordOffset(recordNumber), pluRecordLength))
                                    : QString();
}

Plu PluFiles::plu(int recordNumber) const {
  if (recordNumber < 1 || recordNumber > count_)
    throw RunTimeError(ErrorNumber::OutOfRange);
  const Record record = dataFile_.at(recordOffset(recordNumber), pluRecordLength);
  const Record sideRecord =
      sideFile_ ? sideFile_->at(recordOffset(recordNumber), pluRecordLength) : Record(pluRecordLength);
  Plu plu{.key = readKey(recordNumber, record), .texts = {}, .deleted = isDeleted(recordNumber)};
  plu.texts.reserve(std::ssize(barCodePlu.fields));
  for (const Field& field : barCodePlu.fields)
    plu.texts += withoutFieldPadding(
        field, paddedTextAt(field.location.file == Location::File::Side ? sideRecord : record, field.location));
  return plu;
}

void PluFiles::addDownloaded(const Plu& plu) {
  storeInDataFile(count_ + 1, plu);
  if (formatHasStock() || plu.key.isDataMatrix())
    storeInSideFile(count_, plu, u"");
}

void PluFiles::reserveMemory(int furtherPluCount) {
  sizeToReserve_ = recordOffset(count_ + 1 + furtherPluCount);
}

void PluFiles::setPluWithoutStock(int recordNumber, const Plu& plu) {
  storeChange(recordNumber, plu);
  if (plu.key.isDataMatrix())
    storeInSideFile(recordNumber, plu, u"0");
}

void PluFiles::setPlu(int recordNumber, const Plu& plu) {
  storeChange(recordNumber, plu);
  if (sideFile_ || plu.key.isDataMatrix() || !plu.texts.value(pluField::stock).isEmpty())
    storeInSideFile(recordNumber, plu, u"0");
}

void PluFiles::update(int recordNumber, const Plu& newPlu) {
  Record record = dataFile_.at(recordOffset(recordNumber), pluRecordLength);
  if (!newPlu.key.isDataMatrix())
    setText(record, barCode, withEndMark(newPlu.key.code));
  if (isDeleted(recordNumber))
    setText(record, deletionMark, u"0");
  setNonEmptyFields(record, Location::File::Data, newPlu);
  dataFile_.setAt(recordOffset(recordNumber), record);
  if (newPlu.texts[pluField::stock].isEmpty())
    return;
  if (!isInSideFile(recordNumber))
    return storeInSideFile(recordNumber, newPlu, u"0");
  Record sideRecord = sideFile_->at(recordOffset(recordNumber), pluRecordLength);
  setNonEmptyFields(sideRecord, Location::File::Side, newPlu);
  sideFile_->setAt(recordOffset(recordNumber), sideRecord);
}

bool PluFiles::isInSideFile(int recordNumber) const {
  return sideFile_ && sideFile_->sizeInBytes() >= recordOffset(recordNumber + 1);
}

void PluFiles::storeChange(int recordNumber, const Plu& plu) {
  if (recordNumber > count_ || plu.deleted)
    setHeaderText(dataFile_, fileVersion, u"02");
  storeInDataFile(recordNumber, plu);
}

void PluFiles::storeInDataFile(int recordNumber, const Plu& plu) {
  constexpr int maxCount = 999'999;
  if (recordNumber < 1 || recordNumber > count_ + 1 || recordNumber > maxCount)
    throw RunTimeError(ErrorNumber::OutOfRange);
  Record record(pluRecordLength, ' ');
  setText(record, barCode, withEndMark(plu.key.isDataMatrix() ? QString(codePlaceholder) : plu.key.code));
  setText(record, barCodeType, plu.key.type);
  setText(record, deletionMark, plu.deleted ? u"D" : u"0");
  setFields(record, Location::File::Data, plu);
  if (recordNumber > count_)  // only for a new PLU, because reserving memory may copy the whole file
    dataFile_.reserveMemory(sizeToReserve_);
  dataFile_.setAt(recordOffset(recordNumber), record);
  count_ = std::max(count_, recordNumber);
}

void PluFiles::storeInSideFile(int recordNumber, const Plu& plu, QStringView reservedText) {
  if (!sideFile_)
    createSideFileInMemory(model());
  Record record(pluRecordLength, ' ');
  setText(record, longCode, withEndMark(plu.key.isDataMatrix() ? plu.key.code : QString(codePlaceholder)));
  setText(record, reservedInSideFile, reservedText);
  setFields(record, Location::File::Side, plu);
  if (!isInSideFile(recordNumber))
    sideFile_->reserveMemory(sizeToReserve_);
  sideFile_->setAt(recordOffset(recordNumber), record);
}

void PluFiles::createSideFileInMemory(const QString& model) {
  Record header = makeHeader(model, "--", true);
  setText(header, formatName, u"--");
  sideFile_ = RecordFile::createInMemory(sideFilePath(folder_));
  sideFile_->setRecord(1, header);
}

void PluFiles::save(Session& session, const std::map<int, Plu>& changes) {
  const int oldCount = count_;
  const auto isNew = [oldCount](const auto& change) { return change.first > oldCount; };
  const auto isDataMatrix = [](const auto& change) { return change.second.key.isDataMatrix(); };
  // If the program's language is Italian, adding a PLU also prepares the files for Data-Matrix codes.
  const bool preparesDataMatrix = session.language == common::Language::Italian && std::ranges::any_of(changes, isNew);
  if (!sideFile_ && (preparesDataMatrix || std::ranges::any_of(changes, isDataMatrix)))
    createSideFileInMemory(session.modelName);
  if (preparesDataMatrix)
    setHeaderText(*sideFile_, dataMatrixFlag, u"1");
  for (const auto& [recordNumber, plu] : changes)
    setPlu(recordNumber, plu);
  updateChangeDate(dataFile_);
  saveFiles(session, nullptr);
  session.log.addToHistoryFile(
      session.texts[words::edit] + "DB " + platform::toUpperAnsi(session.texts.trimmed(pluDataFile.name)),
      historyPathIn(folder_));
}

void PluFiles::saveWithNewStamp(const Session& session) {
  Record stamp(stampLength);
  stamp.setReal(0, currentStamp());
  dataFile_.setAt(pluDataFile.stampOffset(session), stamp);
  RecordFile validityFile = openValidityFile(folder_);
  setValidityEntry(validityFile, pluDataFile.validityRecord, stamp.real(0));
  saveFiles(session, &validityFile);
}

// Updates the number of PLUs in the header, and the amount of memory that the PLUs take on the register. The check
// before an upload needs this amount. If PLUs were added to a file that had some already, the amount grows in
// proportion to the number of PLUs.
void PluFiles::updateHeader() {
  Record header = dataFile_.record(1, pluRecordLength);
  const qint64 oldCount = platform::leadingInteger(paddedTextAt(header, pluHeader::pluCount));
  if (oldCount > 0 && count_ > oldCount)
    header.setReal(memoryUsedOffset, std::round(header.real(memoryUsedOffset) * count_ / double(oldCount)));
  setText(header, pluHeader::pluCount, QString::number(count_));
  dataFile_.setRecord(1, header);
}

void PluFiles::saveFiles(const Session& session, const RecordFile* validityFile) {
  updateHeader();
  updateChecksum(dataFile_, pluDataFile.stampOffset(session));
  platform::FileTransaction transaction(folder_);
  transaction.addFile(dataFile_);
  if (sideFile_)
    transaction.addFile(*sideFile_);
  else
    transaction.addDeletion(pluDataFile.sideFileName());
  if (validityFile != nullptr)
    transaction.addFile(*validityFile);
  transaction.commit();
}

}  // namespace configurator
