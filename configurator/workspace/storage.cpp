#include "configurator/workspace/storage.h"

#include <map>
#include <set>

#include "configurator/configurations/seal.h"
#include "configurator/core/commandwords.h"
#include "configurator/databases/engine/format.h"
#include "configurator/databases/engine/records.h"
#include "configurator/databases/engine/storedformat.h"
#include "platform/ansi.h"
#include "platform/blanks.h"
#include "platform/files.h"
#include "platform/filetransaction.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using platform::RecordFile;

class DataFileStorage : public Storage {
 public:
  DataFileStorage(Session& session, const Database& database)
      : session_(session), database_(database), dataFile_(RecordFile::load(formatFilePath(session, database))) {
    const QString sideFileName = database.dataFile.sideFileName();
    if (sideFileName.isEmpty())
      return;
    sideFile_ = RecordFile::loadOrEmpty(session.configurationFolder + '/' + sideFileName);
    if (sideFile_->sizeInBytes() == 0)
      sideFile_->setAt(0, dataFile_.at(0, database.headerLength()));
    if (sideFile_->sizeInBytes() < dataFile_.sizeInBytes())
      sideFile_->setAt(sideFile_->sizeInBytes(),
                       platform::Record(dataFile_.sizeInBytes() - sideFile_->sizeInBytes(), ' '));
  }

  int recordCount() const override {
    return static_cast<int>(std::max<qsizetype>(0, dataFile_.sizeInBytes() - database_.filePreambleLength()) /
                            (database_.recordOffset(2) - database_.recordOffset(1)));
  }
  bool mustHaveAllRecords() const override { return true; }

  QString text(int recordNumber, const Field& field) const override {
    const RecordFile& file = isInSideFile(field) ? *sideFile_ : dataFile_;
    return withoutFieldPadding(
        field, file.at(offsetOf(recordNumber, field), field.location.width).paddedText(0, field.location.width));
  }

  void setText(int recordNumber, const Field& field, const QString& text) override {
    platform::Record bytes(field.location.width);
    bytes.setText(0, field.location.width, text);
    (isInSideFile(field) ? *sideFile_ : dataFile_).setAt(offsetOf(recordNumber, field), bytes);
    sideFileChanged_ |= isInSideFile(field);
  }

  void save(int /*copiedRecordCount*/) override {
    updateChangeDate(dataFile_);
    updateChecksum(dataFile_, database_.dataFile.stampOffset(session_));
    platform::FileTransaction transaction(session_.configurationFolder);
    transaction.addFile(dataFile_);
    if (sideFileChanged_)
      transaction.addFile(*sideFile_);
    transaction.commit();
    session_.log.addToHistoryFile(
        session_.texts[words::edit] + "DB " + platform::toUpperAnsi(databaseName(session_.texts, database_)),
        historyPathIn(session_.configurationFolder));
  }

 private:
  static bool isInSideFile(const Field& field) { return field.location.file == Location::File::Side; }
  qsizetype offsetOf(int recordNumber, const Field& field) const {
    return database_.recordOffset(recordNumber) + field.location.offset;
  }

  Session& session_;
  const Database& database_;
  RecordFile dataFile_;
  std::optional<RecordFile> sideFile_;
  bool sideFileChanged_ = false;
};

// The lines of an exchange file: one for each record, with a separator behind every field.
class RecordLines {
 public:
  RecordLines(const QString& path, bool countsEmptyLines) : lines_(platform::readLines(path)) {
    for (qsizetype lineIndex = 0; lineIndex < lines_.size(); ++lineIndex)
      if (countsEmptyLines || !platform::trimBlanks(lines_[lineIndex]).isEmpty())
        lineIndices_.push_back(lineIndex);
  }

  int recordCount() const { return static_cast<int>(lineIndices_.size()); }
  const QStringList& lines() const { return lines_; }

  QStringList fields(int recordNumber) const {
    QStringList result =
        recordNumber <= recordCount() ? lines_[lineIndices_[recordNumber - 1]].split(u';') : QStringList();
    if (!result.isEmpty() && result.last().isEmpty())
      result.removeLast();
    return result;
  }

  void setFields(int recordNumber, const QStringList& newFields, const LineFormat& format) {
    while (recordCount() < recordNumber) {
      lineIndices_.push_back(lines_.size());
      lines_ += composeLine({}, format);
    }
    lines_[lineIndices_[recordNumber - 1]] = composeLine(newFields, format);
  }

  void setField(int recordNumber, qsizetype fieldIndex, const QString& text, const LineFormat& format) {
    QStringList newFields = fields(recordNumber);
    newFields.resize(std::max(newFields.size(), fieldIndex + 1));
    newFields[fieldIndex] = text;
    setFields(recordNumber, newFields, format);
  }

 private:
  static QString composeLine(QStringList texts, const LineFormat& format) {
    texts.resize(std::max<qsizetype>(texts.size(), format.minFieldCount));
    for (const int fieldIndex : format.zeroFields)
      if (platform::trimBlanks(texts[fieldIndex]).isEmpty())
        texts[fieldIndex] = "0";
    return texts.join(u';') + u';';
  }

  QStringList lines_;
  std::vector<qsizetype> lineIndices_;
};

class ExchangeFileStorage : public Storage {
 public:
  ExchangeFileStorage(Session& session, const Tab& tab)
      : session_(session), tab_(tab), files_(*tab.database.exchangeFiles), records_(read(files_.recordFile)) {}

  int recordCount() const override { return records_.recordCount(); }
  bool mustHaveAllRecords() const override { return files_.countsEmptyLines; }

  QString text(int recordNumber, const Field& field) const override {
    return withoutFieldPadding(field, records_.fields(recordNumber).value(fieldIndexOf(field)));
  }

  void setText(int recordNumber, const Field& field, const QString& text) override {
    records_.setField(recordNumber, fieldIndexOf(field), text, tab_.lineFormat);
    changedFields_[recordNumber].insert(fieldIndexOf(field));
  }

  void save(int copiedRecordCount) override {
    platform::FileTransaction transaction(session_.workFolder);
    for (const char* copy : files_.recordFileCopies)
      transaction.addTextFile(copy, linesOfCopy(copy, copiedRecordCount));
    transaction.addTextFile(files_.recordFile, records_.lines());
    if (files_.stateFile != nullptr)
      transaction.addTextFile(files_.stateFile, stateLines());
    transaction.commit();
    session_.filesChanged = true;
  }

 private:
  RecordLines read(const char* fileName) const {
    return {session_.workFolder + '/' + fileName, files_.countsEmptyLines};
  }
  qsizetype fieldIndexOf(const Field& field) const { return &field - tab_.database.fields.data(); }

  // Returns the new lines of the file with the VAT rates for receipts or for invoices. The file gets the rates from the
  // file for tickets, which is the only one that the user edits. It keeps its own descriptions, except those that the
  // user has changed in the file for tickets. A file that does not exist yet becomes a copy of the file for tickets.
  QStringList linesOfCopy(const char* fileName, int copiedRecordCount) const {
    if (!platform::fileExists(session_.workFolder + '/' + fileName))
      return records_.lines();
    RecordLines copy = read(fileName);
    const qsizetype descriptionIndex = fieldIndexOf(descriptionField(tab_.database));
    for (int recordNumber = 1; recordNumber <= std::min(copiedRecordCount, records_.recordCount()); ++recordNumber) {
      const QStringList fields = records_.fields(recordNumber);
      if (recordNumber > copy.recordCount())
        copy.setFields(recordNumber, fields, tab_.lineFormat);
      for (qsizetype fieldIndex = 0; fieldIndex < fields.size(); ++fieldIndex) {
        if (!isChanged(recordNumber, fieldIndex) &&
            (fieldIndex == descriptionIndex || fieldIndex >= tab_.lineFormat.minFieldCount))
          continue;
        const Field& field = tab_.database.fields[static_cast<std::size_t>(fieldIndex)];
        if (withoutFieldPadding(field, copy.fields(recordNumber).value(fieldIndex)) !=
            withoutFieldPadding(field, fields[fieldIndex]))
          copy.setField(recordNumber, fieldIndex, fields[fieldIndex], tab_.lineFormat);
      }
    }
    return copy.lines();
  }

  bool isChanged(int recordNumber, qsizetype fieldIndex) const {
    return changedFields_.contains(recordNumber) && changedFields_.at(recordNumber).contains(fieldIndex);
  }

  // The state file repeats each record and adds what the register itself keeps with the record, such as the balance of
  // an account. Changed records must therefore be updated in the state file, too.
  QStringList stateLines() const {
    RecordLines states = read(files_.stateFile);
    const int lastRecord = changedFields_.empty() ? 0 : changedFields_.rbegin()->first;
    for (int recordNumber = 1; recordNumber <= lastRecord; ++recordNumber) {
      if (recordNumber <= states.recordCount() && !changedFields_.contains(recordNumber))
        continue;
      QStringList fields = records_.fields(recordNumber);
      fields.resize(files_.firstStateField);
      states.setFields(recordNumber, fields + states.fields(recordNumber).mid(files_.firstStateField), tab_.lineFormat);
    }
    return states.lines();
  }

  Session& session_;
  const Tab& tab_;
  const ExchangeFiles& files_;
  RecordLines records_;
  std::map<int, std::set<qsizetype>> changedFields_;  // the changed fields of each record, by their index
};

}  // namespace

std::unique_ptr<Storage> openFileStorage(Session& session, const Tab& tab) {
  if (session.isOnPenDrive())
    return std::make_unique<ExchangeFileStorage>(session, tab);
  return std::make_unique<DataFileStorage>(session, tab.database);
}

}  // namespace configurator
