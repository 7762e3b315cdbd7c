#pragma once

#include <optional>

#include "configurator/databases/engine/format.h"
#include "platform/recordfile.h"

namespace configurator {

// The records of a database in the open configuration. They are read from the data file and, if there is one, from the
// side file, which has further fields of the same records. Records count from 1.
class StoredRecords {
 public:
  StoredRecords(const Session& session, const Database& database);

  const Format& format() const { return format_; }
  platform::Record preamble() const { return dataFile_.at(0, database_.filePreambleLength()); }
  bool isFileComplete() const;  // whether each file has all records that the header counts, none of them cut off
  platform::Record dataRecord(int recordNumber) const {
    return dataFile_.at(database_.recordOffset(recordNumber), database_.fileLayout.recordLength);
  }
  bool isSendable(const Field& field) const;  // whether an upload sends the field
  QString text(int recordNumber, const Field& field) const;
  QStringList sendableTexts(int recordNumber) const;
  bool downloadFailed(int recordNumber) const;
  // Whether a customer had a credit or a debt on the register at the time of the download.
  bool hasBalance(int recordNumber) const;

 private:
  const Database& database_;
  const platform::RecordFile dataFile_;
  const std::optional<platform::RecordFile> sideFile_;
  const Format format_;
  // The record that sendableTexts() has read last. Most records of a database are unused and alike, so its texts are
  // often those of the next record, too.
  mutable struct {
    platform::Record record;
    platform::Record sideRecord;
    QStringList texts;
  } lastRead_;
};

QString sideFilePath(const Session& session, const Database& database);
bool sideFileExists(const Session& session, const Database& database);

// Sets all stocks of departments or articles in a configuration to 0. Returns whether any of them was not 0. If the
// data file is missing or damaged, they stay as they are.
bool resetStock(const QString& folder, const Database& database);

// Marks a record that the register refused to report during the download. An upload takes from such a record only the
// values that the user has typed into it since.
void markDownloadFailed(platform::Record& record);
bool downloadFailed(const platform::Record& record);

}  // namespace configurator
