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
#include "platform/fileset.h"
#include "platform/recordfile.h"
#include "platform/textfile.h"

namespace configurator {
namespace {

using platform::RecordFile;

class DataFiles : public Storage {
 public:
  DataFiles(Session& session, const Database& database)
      : session_(session), database_(database), main_(RecordFile::load(formatFilePath(session, database))) {
    const QString side = database.names.file.sideFileName();
    if (side.isEmpty())
      return;
    side_ = RecordFile::loadOrEmpty(session.configurationFolder + '/' + side);
    if (side_->sizeInBytes() == 0)
      side_->setAt(0, main_.at(0, database.headerLength()));
    if (side_->sizeInBytes() < main_.sizeInBytes())
      side_->setAt(side_->sizeInBytes(), platform::Record(main_.sizeInBytes() - side_->sizeInBytes(), ' '));
  }

  int records() const override {
    return static_cast<int>(std::max<qsizetype>(0, main_.sizeInBytes() - database_.filePreambleLength()) /
                            (database_.recordOffset(2) - database_.recordOffset(1)));
  }
  bool mustHaveAllRecords() const override { return true; }

  QString text(int record, const Field& field) const override {
    const RecordFile& file = isInSideFile(field) ? *side_ : main_;
    return withoutFieldPadding(field,
                               file.at(placeOf(record, field), field.place.width).paddedText(0, field.place.width));
  }

  void setText(int record, const Field& field, const QString& text) override {
    platform::Record bytes(field.place.width);
    bytes.setText(0, field.place.width, text);
    (isInSideFile(field) ? *side_ : main_).setAt(placeOf(record, field), bytes);
    sideChanged_ |= isInSideFile(field);
  }

  void save(int /*lastRecordUpdatedInCopies*/) override {
    setChangeDateToToday(main_);
    updateChecksum(main_, database_.names.file.stampOffset(session_));
    platform::FileSet set(session_.configurationFolder);
    set.addFile(main_);
    if (sideChanged_)
      set.addFile(*side_);
    set.commit();
    session_.log.addToHistoryFile(
        session_.texts[words::edit] + "DB " + platform::capitals(databaseName(session_.texts, database_)),
        historyPathIn(session_.configurationFolder));
  }

 private:
  static bool isInSideFile(const Field& field) { return field.place.file == Place::File::Side; }
  qsizetype placeOf(int record, const Field& field) const {
    return database_.recordOffset(record) + field.place.offset;
  }

  Session& session_;
  const Database& database_;
  RecordFile main_;
  std::optional<RecordFile> side_;
  bool sideChanged_ = false;
};

// The lines of an exchange file: one for each record, with a separator behind every field.
class RecordLines {
 public:
  RecordLines(const QString& path, bool countsEmptyLines) : lines_(platform::readLines(path)) {
    for (qsizetype line = 0; line < lines_.size(); ++line)
      if (countsEmptyLines || !platform::trimBlanks(lines_[line]).isEmpty())
        places_.push_back(line);
  }

  int records() const { return static_cast<int>(places_.size()); }
  const QStringList& lines() const { return lines_; }

  QStringList fields(int recordNumber) const {
    QStringList all = recordNumber <= records() ? lines_[places_[recordNumber - 1]].split(u';') : QStringList();
    if (!all.isEmpty() && all.last().isEmpty())
      all.removeLast();
    return all;
  }

  void setFields(int recordNumber, const QStringList& all, const WrittenLine& form) {
    while (records() < recordNumber) {
      places_.push_back(lines_.size());
      lines_ += composeLine({}, form);
    }
    lines_[places_[recordNumber - 1]] = composeLine(all, form);
  }

  void setField(int recordNumber, qsizetype fieldIndex, const QString& text, const WrittenLine& form) {
    QStringList all = fields(recordNumber);
    all.resize(std::max(all.size(), fieldIndex + 1));
    all[fieldIndex] = text;
    setFields(recordNumber, all, form);
  }

 private:
  static QString composeLine(QStringList all, const WrittenLine& form) {
    all.resize(std::max<qsizetype>(all.size(), form.fields));
    for (const int field : form.zeros)
      if (platform::trimBlanks(all[field]).isEmpty())
        all[field] = "0";
    return all.join(u';') + u';';
  }

  QStringList lines_;
  std::vector<qsizetype> places_;
};

class ExchangeFiles : public Storage {
 public:
  ExchangeFiles(Session& session, const Tab& tab)
      : session_(session), tab_(tab), pen_(*tab.database.penDrive), records_(read(pen_.recordFile)) {}

  int records() const override { return records_.records(); }
  bool mustHaveAllRecords() const override { return pen_.emptyLines; }

  QString text(int record, const Field& field) const override {
    return withoutFieldPadding(field, records_.fields(record).value(fieldIndexOf(field)));
  }

  void setText(int record, const Field& field, const QString& text) override {
    records_.setField(record, fieldIndexOf(field), text, tab_.line);
    changed_[record].insert(fieldIndexOf(field));
  }

  void save(int lastRecordUpdatedInCopies) override {
    platform::FileSet set(session_.workFolder);
    for (const char* copy : pen_.copies)
      set.addTextFile(copy, vatLinesWithTicketRates(copy, lastRecordUpdatedInCopies));
    set.addTextFile(pen_.recordFile, records_.lines());
    if (pen_.stateFile != nullptr)
      set.addTextFile(pen_.stateFile, updatedStateFileLines());
    set.commit();
    session_.filesChanged = true;
  }

 private:
  RecordLines read(const char* fileName) const { return {session_.workFolder + '/' + fileName, pen_.emptyLines}; }
  qsizetype fieldIndexOf(const Field& field) const { return &field - tab_.database.fields.data(); }

  // Returns the new lines of the file with the VAT rates for receipts or for invoices. The user edits only the file
  // with the VAT rates for tickets, and the other two files get the same rates. They keep their own description of a
  // rate, unless the user has changed its description in the file for tickets. A file that does not exist yet becomes
  // a copy of the file for tickets.
  QStringList vatLinesWithTicketRates(const char* receiptOrInvoiceFile, int lastRecordUpdatedInCopies) const {
    if (!platform::fileExists(session_.workFolder + '/' + receiptOrInvoiceFile))
      return records_.lines();
    RecordLines copy = read(receiptOrInvoiceFile);
    const qsizetype description = fieldIndexOf(descriptionField(tab_.database));
    for (int record = 1; record <= std::min(lastRecordUpdatedInCopies, records_.records()); ++record) {
      const QStringList fields = records_.fields(record);
      if (record > copy.records())
        copy.setFields(record, fields, tab_.line);
      for (qsizetype fieldIndex = 0; fieldIndex < fields.size(); ++fieldIndex) {
        if (!isChanged(record, fieldIndex) && (fieldIndex == description || fieldIndex >= tab_.line.fields))
          continue;
        const Field& field = tab_.database.fields[static_cast<std::size_t>(fieldIndex)];
        if (withoutFieldPadding(field, copy.fields(record).value(fieldIndex)) !=
            withoutFieldPadding(field, fields[fieldIndex]))
          copy.setField(record, fieldIndex, fields[fieldIndex], tab_.line);
      }
    }
    return copy.lines();
  }

  bool isChanged(int record, qsizetype fieldIndex) const {
    return changed_.contains(record) && changed_.at(record).contains(fieldIndex);
  }

  // The state file repeats each record and adds what the register itself keeps with the record, such as the balance of
  // an account. Changed records must therefore be updated in the state file, too.
  QStringList updatedStateFileLines() const {
    RecordLines states = read(pen_.stateFile);
    const int last = changed_.empty() ? 0 : changed_.rbegin()->first;
    for (int record = 1; record <= last; ++record) {
      if (record <= states.records() && !changed_.contains(record))
        continue;
      QStringList fields = records_.fields(record);
      fields.resize(pen_.stateFrom);
      states.setFields(record, fields + states.fields(record).mid(pen_.stateFrom), tab_.line);
    }
    return states.lines();
  }

  Session& session_;
  const Tab& tab_;
  const ExchangeSet& pen_;
  RecordLines records_;
  std::map<int, std::set<qsizetype>> changed_;  // the changed fields of each record, by their index
};

}  // namespace

std::unique_ptr<Storage> openFileStorage(Session& session, const Tab& tab) {
  if (session.onPenDrive())
    return std::make_unique<ExchangeFiles>(session, tab);
  return std::make_unique<DataFiles>(session, tab.database);
}

}  // namespace configurator
