#pragma once

#include <algorithm>

#include "configurator/databases/engine/format.h"

// Finds what the register would lose by an upload. If there are many records, most of these functions do not ask the
// register for all of them.
namespace configurator {

// Whether ask() is true for any of the records. Each call may ask the register while the user waits, so ask() is called
// for at most mostAskedFor records. If there are more records, the result is true.
inline constexpr int mostAskedFor = 250;
template <typename Records, typename Question>
bool isTrueOfAnyOrTooMany(Records&& records, const Question& ask) {
  int asked = 0;
  return std::ranges::any_of(records, [&](const auto& record) { return ++asked > mostAskedFor || ask(record); });
}

// Whether the register has a value such as the balance of a customer account in any record of the database. Also true
// if there are more than mostAskedFor records, because no more than that are read. If isKnownToHaveRecords is false
// and the open configuration has no records, the shop probably does not use the database. In this case, only a sample
// of at most fifty records is read.
bool registerMayHaveBalances(Session& session, const Database& database, bool isKnownToHaveRecords);

// Whether an upload would delete all records of the register, because the open configuration has none. At most fifty of
// the register's records are read to find out.
bool onlyRegisterHasRecords(Session& session, const Database& database);

// Whether an upload would replace a stock on the register by a different one from the open configuration. Also true if
// the configuration has more than mostAskedFor articles, because no more stocks than that are compared.
bool uploadMayChangeStock(Session& session, const Database& database);
// Compares two stocks as numbers. An empty text counts as 0: without a stock in the file, the register has 0 after the
// upload.
bool stocksDiffer(const QString& onRegister, const QString& inFile);

// Texts that only the register has, because they are missing or shortened in the configuration since the download. An
// upload could destroy these texts. So the constructor tries to read them from the register before the upload, and
// putBack() sends them again after it, except for texts in whose place the user has typed a new one.
class TextsOnlyOnRegister {
 public:
  // withShortened: whether to read the shortened texts as well, which takes longer. The warning that the user gets
  // before an upload does not need them.
  TextsOnlyOnRegister(Session& session, const Database& database, bool withShortened);

  // Records that the download could not read, and that the constructor could not read later either. For example,
  // "2-15" is record 15 of type 2.
  const QStringList& unreadableRecords() const { return unreadable_; }
  // Records that the download could not read, but that the constructor could read later. Their texts are on the
  // register but not in the file, and may be another shop's.
  const QStringList& recordsOnlyOnRegister() const { return registerOnly_; }
  QStringList putBack(Session& session) const;  // returns the records that the register did not accept

 private:
  struct Record {
    Address address;
    QStringList texts;
  };
  const Database* database_;
  std::vector<Record> recordsToPutBack_;
  QStringList unreadable_;
  QStringList registerOnly_;
};

// Returns the log's line about records that still have their former data on the register after an upload. These data
// may be another shop's.
QString recordsNotReplacedLine(const Session& session, const QStringList& keptOnRegister);

}  // namespace configurator
