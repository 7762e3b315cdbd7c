#include "configurator/databases/barcodes/plufiles.h"

#include <cmath>

#include "configurator/configurations/seal.h"
#include "configurator/configurations/validity.h"
#include "configurator/core/commandwords.h"
#include "configurator/databases/descriptions/barcodeplus.h"
#include "configurator/databases/engine/endmark.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/errors.h"
#include "platform/files.h"
#include "platform/fileset.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

using namespace pluHeader;
using platform::ErrorNumber;
using platform::Record;
using platform::RecordFile;
using platform::RunTimeError;

const DataFile& dataFile = datafiles::barCodePlus;

// Positions in the header of the data file. Further positions are in pluHeader.
constexpr Place registerModel{0, 16};
constexpr Place registerFirmwareVersion{16, 16};
constexpr Place fileVersion{44, 2};
constexpr Place reserved{96, 5};
constexpr Place stockFlag{199, 1};
constexpr Place dataMatrixFlag{200, 10};  // including the blanks at the end of the record

// Places in a PLU's records that are not among the fields of barCodePlus. The first three are in the data file,
// Descr.PEX, the last two in its side file, Descr.PE1.
constexpr Place barCode{24, 40};
constexpr Place barCodeType{64, 2};
constexpr Place deletionMark{209, 1};
constexpr Place longCode{12, 100};
constexpr Place sideReserved{112, 98};

qsizetype recordOffset(int recordNumber) {
  return barCodePlus.recordOffset(recordNumber);
}

QString paddedTextAt(const Record& record, Place place) {
  return record.paddedText(place.offset, place.width);
}

QString trimmedAt(const Record& record, Place place) {
  return platform::trimBlanks(paddedTextAt(record, place));
}

void setText(Record& record, Place place, QStringView text) {
  record.setText(place.offset, place.width, text);
}

void setInHeader(RecordFile& file, Place place, QStringView text) {
  Record bytes(place.width);
  bytes.setText(0, place.width, text);
  file.setAt(place.offset, bytes);
}

Record makeHeader(const QString& model, const QString& firmwareVersion, bool dataMatrix) {
  Record header(pluRecordLength);
  writeHeaderStart(header, model);
  setText(header, registerFirmwareVersion, firmwareVersion);
  setText(header, reserved, u"00000");
  setText(header, pluHeader::pluCount, u"0");
  setText(header, stockFlag, u"0");
  setText(header, dataMatrixFlag, dataMatrix ? u"1" : u"0");
  return header;
}

void setFilledFields(Record& record, Place::File file, const Plu& plu) {
  for (qsizetype index = 0; const Field& field : barCodePlus.fields) {
    if (const QString& text = plu.texts[index++]; field.place.file == file && !text.isEmpty())
      setText(record, field.place, text);
  }
}

void setFields(Record& record, Place::File file, const Plu& plu) {
  for (qsizetype index = 0; const Field& field : barCodePlus.fields) {
    if (field.place.file == file)
      setText(record, field.place, plu.texts.value(index));
    ++index;
  }
}

QString sideFilePath(const QString& folder) {
  return folder + '/' + dataFile.sideFileName();
}

}  // namespace

QString PluFiles::path(const QString& folder) {
  return dataFile.pathIn(folder);
}

qsizetype PluFiles::maxCodeLength(CodeType type) {
  return (type == CodeType::DataMatrix ? longCode : barCode).width;
}

PluFiles::PluFiles(const QString& folder) : folder_(folder), main_(RecordFile::load(path(folder))) {
  count_ = headerFormat(barCodePlus, main_.record(1, pluRecordLength)).counts.front();
  if (platform::fileExists(sideFilePath(folder)))
    side_ = RecordFile::load(sideFilePath(folder));
  // The side file, Descr.PE1, ends with the last record that was written to it. It may therefore have fewer records
  // than the data file, and is only refused if it ends within a record.
  const auto endsWithinRecord = [](const RecordFile& file) { return file.sizeInBytes() % pluRecordLength != 0; };
  if (count_ < 0 || main_.sizeInBytes() < recordOffset(count_ + 1) || endsWithinRecord(main_) ||
      (side_ && endsWithinRecord(*side_)))
    throw RunTimeError(ErrorNumber::PastEndOfFile);
}

PluFiles::PluFiles(const Session& session, const DatabaseFacts& facts)
    : folder_(session.configurationFolder), main_(RecordFile::createInMemory(path(folder_))) {
  const bool stock = hasField(facts.format, barCodePlus.fields[pluField::stock]);
  Record header = makeHeader(session.facts.linkedModel, session.facts.firmwareVersion, facts.dataMatrix);
  setText(header, formatName, facts.format.name);
  header.setReal(memoryUsed, facts.memoryUsed);
  main_.setRecord(1, header);
  main_.setRecord(2, Record(pluRecordLength));
  setFormat(facts.format);
  if (!stock && !facts.dataMatrix)
    return;
  side_ = RecordFile::createInMemory(sideFilePath(folder_));
  side_->setRecord(1, main_.record(1, pluRecordLength));
  side_->setRecord(2, Record(QByteArray(longCode.offset, ' ') + QByteArray(longCode.width, '\0') +
                             QByteArray(sideReserved.width, ' ')));
}

QString PluFiles::model() const {
  return trimmedAt(main_.record(1, pluRecordLength), registerModel);
}

void PluFiles::setModel(const QString& name) {
  setInHeader(main_, registerModel, name);
}

Format PluFiles::format() const {
  Format format = headerFormat(barCodePlus, main_.record(1, pluRecordLength));
  const Record validity = main_.record(2, pluRecordLength);
  for (int index = 0; int& number : format.totals)
    number = validity.word(2 * index++);
  format.counts = {count_};
  return format;
}

void PluFiles::setFormat(const Format& format) {
  Record header = main_.record(1, pluRecordLength);
  for (int index = 0; const int number : format.numbers)
    header.setWord(offsetOfFormatNumber(index++), platform::roundToInt16(number));
  setText(header, stockFlag, hasField(format, barCodePlus.fields[pluField::stock]) ? u"1" : u"0");
  Record validity = main_.record(2, pluRecordLength);
  for (int index = 0; const int number : format.totals)
    validity.setWord(2 * index++, platform::roundToInt16(number));
  main_.setRecord(1, header);
  main_.setRecord(2, validity);
}

bool PluFiles::hasNewOrDeletedPlus() const {
  return platform::leadingInteger(paddedTextAt(main_.record(1, pluRecordLength), fileVersion)) == 2;
}

bool PluFiles::formatHasStock() const {
  return main_.content().at(stockFlag.offset) == '1';
}

bool PluFiles::hasLostDataMatrixCodes() const {
  for (int recordNumber = 1; recordNumber <= count_; ++recordNumber)
    if (const PluKey each = key(recordNumber); each.isDataMatrix() && !each.hasCode() && !isDeleted(recordNumber))
      return true;
  return false;
}

PluKey PluFiles::keyOf(int recordNumber, const Record& record) const {
  PluKey key{.type = trimmedAt(record, barCodeType), .code = {}};
  if (side_ && key.isDataMatrix())
    key.code = withoutEndMark(paddedTextAt(side_->at(recordOffset(recordNumber), pluRecordLength), longCode));
  if (key.code.isEmpty())
    key.code = withoutEndMark(paddedTextAt(record, barCode));
  return key;
}

QString PluFiles::code(int recordNumber) const {
  return key(recordNumber).code;
}

PluKey PluFiles::key(int recordNumber) const {
  return keyOf(recordNumber, main_.at(recordOffset(recordNumber), pluRecordLength));
}

bool PluFiles::isDeleted(int recordNumber) const {
  return main_.content().at(recordOffset(recordNumber) + deletionMark.offset) == 'D';
}

Plu PluFiles::plu(int recordNumber) const {
  if (recordNumber < 1 || recordNumber > count_)
    throw RunTimeError(ErrorNumber::OutOfRange);
  const Record record = main_.at(recordOffset(recordNumber), pluRecordLength);
  const Record sideRecord = side_ ? side_->at(recordOffset(recordNumber), pluRecordLength) : Record(pluRecordLength);
  Plu plu{.key = keyOf(recordNumber, record), .texts = {}, .deleted = isDeleted(recordNumber)};
  plu.texts.reserve(std::ssize(barCodePlus.fields));
  for (const Field& field : barCodePlus.fields)
    plu.texts += withoutFieldPadding(
        field, paddedTextAt(field.place.file == Place::File::Side ? sideRecord : record, field.place));
  return plu;
}

void PluFiles::addFromRegister(const Plu& plu) {
  store(count_ + 1, plu);
  if (formatHasStock() || plu.key.isDataMatrix())
    storeInSideFile(count_, plu, u"");
}

void PluFiles::reserveMemory(int furtherPlus) {
  sizeToReserve_ = recordOffset(count_ + 1 + furtherPlus);
}

void PluFiles::putWithoutStock(int recordNumber, const Plu& plu) {
  storeChange(recordNumber, plu);
  if (plu.key.isDataMatrix())
    storeInSideFile(recordNumber, plu, u"0");
}

void PluFiles::put(int recordNumber, const Plu& plu) {
  storeChange(recordNumber, plu);
  if (side_ || plu.key.isDataMatrix() || !plu.texts.value(pluField::stock).isEmpty())
    storeInSideFile(recordNumber, plu, u"0");
}

void PluFiles::update(int recordNumber, const Plu& newCodeAndFields) {
  Record record = main_.at(recordOffset(recordNumber), pluRecordLength);
  if (!newCodeAndFields.key.isDataMatrix())
    setText(record, barCode, withEndMark(newCodeAndFields.key.code));
  if (isDeleted(recordNumber))
    setText(record, deletionMark, u"0");
  setFilledFields(record, Place::File::Main, newCodeAndFields);
  main_.setAt(recordOffset(recordNumber), record);
  if (newCodeAndFields.texts[pluField::stock].isEmpty())
    return;
  if (!isInSideFile(recordNumber))
    return storeInSideFile(recordNumber, newCodeAndFields, u"0");
  Record sideRecord = side_->at(recordOffset(recordNumber), pluRecordLength);
  setFilledFields(sideRecord, Place::File::Side, newCodeAndFields);
  side_->setAt(recordOffset(recordNumber), sideRecord);
}

bool PluFiles::isInSideFile(int recordNumber) const {
  return side_ && side_->sizeInBytes() >= recordOffset(recordNumber + 1);
}

void PluFiles::storeChange(int recordNumber, const Plu& plu) {
  if (recordNumber > count_ || plu.deleted)
    setInHeader(main_, fileVersion, u"02");
  store(recordNumber, plu);
}

void PluFiles::store(int recordNumber, const Plu& plu) {
  constexpr int mostInHeader = 999'999;
  if (recordNumber < 1 || recordNumber > count_ + 1 || recordNumber > mostInHeader)
    throw RunTimeError(ErrorNumber::OutOfRange);
  Record record(pluRecordLength, ' ');
  setText(record, barCode, withEndMark(plu.key.isDataMatrix() ? QString(absentCode) : plu.key.code));
  setText(record, barCodeType, plu.key.type);
  setText(record, deletionMark, plu.deleted ? u"D" : u"0");
  setFields(record, Place::File::Main, plu);
  if (recordNumber > count_)  // only for a new PLU, because reserving memory may copy the whole file
    main_.reserveMemory(sizeToReserve_);
  main_.setAt(recordOffset(recordNumber), record);
  count_ = std::max(count_, recordNumber);
}

void PluFiles::storeInSideFile(int recordNumber, const Plu& plu, QStringView reservedText) {
  if (!side_)
    createSideFileInMemory(model());
  Record record(pluRecordLength, ' ');
  setText(record, longCode, withEndMark(plu.key.isDataMatrix() ? plu.key.code : QString(absentCode)));
  setText(record, sideReserved, reservedText);
  setFields(record, Place::File::Side, plu);
  if (!isInSideFile(recordNumber))
    side_->reserveMemory(sizeToReserve_);
  side_->setAt(recordOffset(recordNumber), record);
}

void PluFiles::createSideFileInMemory(const QString& model) {
  Record header = makeHeader(model, "--", true);
  setText(header, formatName, u"--");
  side_ = RecordFile::createInMemory(sideFilePath(folder_));
  side_->setRecord(1, header);
}

void PluFiles::save(Session& session, const std::map<int, Plu>& changes) {
  const int before = count_;
  const auto isNew = [before](const auto& change) { return change.first > before; };
  const auto isDataMatrix = [](const auto& change) { return change.second.key.isDataMatrix(); };
  // If the program's language is Italian, adding a PLU also prepares the files for Data-Matrix codes.
  const bool preparesDataMatrix = session.language == common::Language::Italian && std::ranges::any_of(changes, isNew);
  if (!side_ && (preparesDataMatrix || std::ranges::any_of(changes, isDataMatrix)))
    createSideFileInMemory(session.modelName);
  if (preparesDataMatrix)
    setInHeader(*side_, dataMatrixFlag, u"1");
  for (const auto& [recordNumber, plu] : changes)
    put(recordNumber, plu);
  setChangeDateToToday(main_);
  saveFiles(session, nullptr);
  session.log.addToHistoryFile(
      session.texts[words::edit] + "DB " + platform::capitals(session.texts.trimmed(dataFile.name)),
      historyPathIn(folder_));
}

void PluFiles::saveWithNewStamp(const Session& session) {
  Record stamp(stampLength);
  stamp.setReal(0, currentStamp());
  main_.setAt(dataFile.stampOffset(session), stamp);
  RecordFile validity = openValidityFile(folder_);
  setValidityEntry(validity, dataFile.validityRecord, stamp.real(0));
  saveFiles(session, &validity);
}

// Writes the number of PLUs into the header. If PLUs were added to a file that had some already, memoryUsed grows in
// proportion. memoryUsed is the memory that the PLUs need on the register, which is checked before an upload.
void PluFiles::updateHeader() {
  Record header = main_.record(1, pluRecordLength);
  const qint64 before = platform::leadingInteger(paddedTextAt(header, pluHeader::pluCount));
  if (before > 0 && count_ > before)
    header.setReal(memoryUsed, std::round(header.real(memoryUsed) * count_ / double(before)));
  setText(header, pluHeader::pluCount, QString::number(count_));
  main_.setRecord(1, header);
}

void PluFiles::saveFiles(const Session& session, const RecordFile* validityFileOrNull) {
  updateHeader();
  updateChecksum(main_, dataFile.stampOffset(session));
  platform::FileSet set(folder_);
  set.addFile(main_);
  if (side_)
    set.addFile(*side_);
  else
    set.addDeletion(dataFile.sideFileName());
  if (validityFileOrNull != nullptr)
    set.addFile(*validityFileOrNull);
  set.commit();
}

}  // namespace configurator
