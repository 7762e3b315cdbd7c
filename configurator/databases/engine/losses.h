#pragma once

#include <functional>

#include "configurator/databases/engine/records.h"

// Finds what the register would lose by an upload.
namespace configurator {

// What a search on the register has found.
enum class Finding {
  Nothing,
  Perhaps,  // the register refused a question, or it answered so slowly that likely records were left out
  Content,
};
// Returns what a search can conclude if the register refuses a question with this code. Nothing: the register lacks
// what it was asked for. Perhaps: any other refusal, because the register may have content that it does not report now.
Finding findingOfRefusal(ResultCode code);

using RecordPredicate = std::function<bool(std::size_t index)>;
// Calls ask() for the records until one has what is looked for. Because the user waits meanwhile, the search ends after
// two seconds. It begins with the records that are likely to have it, and with a sample that is spread over all
// records: about ten of them, or one in a hundred if there are very many. If the time is over before these have been
// looked at, the result is Perhaps. Records are given by their index, from 0. isLikely may be null.
Finding searchRecords(std::size_t recordCount, const std::function<Finding(std::size_t index)>& ask,
                      const RecordPredicate& isLikely);
// Looks for a record that has any content. read() asks the register for the record.
Finding searchRegister(Session& session, std::size_t recordCount,
                       const std::function<RecordAnswer(std::size_t index)>& read,
                       const RecordPredicate& isLikely = nullptr);

// Looks for values that the register itself keeps with the records of the database, such as the balance of a customer
// account. Clearing the database deletes them. `hasOtherRecords`: whether the register has records although the open
// configuration has none.
Finding findBalances(Session& session, const Database& database, bool hasOtherRecords);
// Looks for balances that the open configuration has, but the register lacks, perhaps since its repair. No upload sends
// them, and the next download overwrites them.
Finding findBalancesOnlyInFile(Session& session, const Database& database);

// Looks for any record on the register that has content. For a database that an upload clears, but does not send.
Finding findRecords(Session& session, const Database& database);

// Looks for records that an upload would delete on the register because the database is empty in the open
// configuration. `isCleared`: whether the upload clears the database before it sends the file. restoredRecords has the
// addresses of records that the register gets back after the upload: these do not count.
Finding findRecordsOnlyOnRegister(Session& session, const Database& database, bool isCleared,
                                  const QStringList& restoredRecords);

// Looks for articles whose stock on the register differs from the open configuration, so that an upload changes it.
Finding findStockChange(Session& session, const Database& database);
// Compares two stocks as numbers. An empty text counts as 0: without a stock in the file, the register has 0 after the
// upload.
bool stocksDiffer(const QString& registerStock, const QString& fileStock);

// Texts that only the register has in full, because a download could not read them or had to shorten them. An upload
// could destroy these texts. So the constructor tries to read them from the register before the upload, and restore()
// sends them again after it. Texts that the user has replaced in the configuration are left out.
class TextBackup {
 public:
  // Asks the register for the texts of records that could not be downloaded. includeShortened: whether to read also the
  // texts that the download shortened because they did not fit into the data file. This takes longer, and the warning
  // before an upload does not need these texts.
  TextBackup(Session& session, const Database& database, bool includeShortened);

  // Records that neither the download nor the constructor could read. "2-15" is record 15 of type 2.
  const QStringList& unreadableRecords() const { return unreadableRecords_; }
  // Records that the download could not read, but in which the constructor later found texts. These texts are not in
  // the file, and may be another shop's.
  const QStringList& recordsOnlyOnRegister() const { return recordsOnlyOnRegister_; }
  // Sends the texts to the register again. Returns the records in which the register refused a text.
  QStringList restore(Session& session) const;

 private:
  struct Record {
    Address address;
    QStringList texts;
  };
  const Database* database_;
  std::vector<Record> records_;
  QStringList unreadableRecords_;
  QStringList recordsOnlyOnRegister_;
};

// Returns a list such as "2, 5 - 100" of records that are sorted by their numbers.
QString joinRecords(const QStringList& records);
// Returns the log's line about records that still have their former data on the register after an upload. These data
// may be another shop's.
QString recordsNotReplacedLine(const Session& session, const QStringList& keptRecords);

}  // namespace configurator
