#pragma once

#include <algorithm>
#include <functional>

#include "configurator/databases/engine/records.h"

// Finds what the register would lose by an upload.
namespace configurator {

// What a search for content on the register has found.
enum class Finding {
  Nothing,
  Perhaps,  // the register refused to report a record, or it answers so slowly that the search was ended
  Content,
};
// Reads the register's records in their order until one has any content, for five seconds at most. read() returns the
// record with this index, which counts from 0.
Finding searchRegister(Session& session, std::size_t recordCount,
                       const std::function<RecordAnswer(std::size_t index)>& read);

// Looks for values that the register itself keeps with the records of the database, such as the balance of a customer
// account. Clearing the database deletes them.
Finding findBalances(Session& session, const Database& database);

// Looks for records that an upload would delete on the register, because the open configuration has none.
// `isCleared`: whether the upload clears the database before it sends the file. restoredRecords has the addresses of
// records that the register gets back after the upload: these do not count.
Finding findRecordsOnlyOnRegister(Session& session, const Database& database, bool isCleared,
                                  const QStringList& restoredRecords);

// Whether ask() returns true for any of the records. Each call may ask the register while the user waits, so at most
// maxQuestions records are tried. If there are more, the result is true.
inline constexpr int maxQuestions = 250;
template <typename Records, typename Question>
bool anyMayMatch(Records&& records, const Question& ask) {
  int questionCount = 0;
  return std::ranges::any_of(records,
                             [&](const auto& record) { return ++questionCount > maxQuestions || ask(record); });
}

// Whether an upload would change the stock of any article on the register. Only the first maxQuestions articles are
// compared. If the configuration has more articles than that, the result is true, because the others may differ.
bool uploadMayChangeStock(Session& session, const Database& database);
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
