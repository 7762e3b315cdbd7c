#pragma once

#include <algorithm>

#include "configurator/databases/engine/format.h"

// Finds what the register would lose by an upload. If there are many records, most of these functions do not ask the
// register for all of them.
namespace configurator {

// Whether ask() is true for any of the records. Each call asks the register while the user waits, so ask() is called
// for at most mostAskedFor records. If there are more records, the result is true.
inline constexpr int mostAskedFor = 250;
template <typename Records, typename Question>
bool isTrueOfAnyOrTooMany(Records&& records, const Question& ask) {
  int asked = 0;
  return std::ranges::any_of(records, [&](const auto& record) { return ++asked > mostAskedFor || ask(record); });
}

// Whether the register itself keeps data with any of its records, such as the balance of a customer account. At most
// mostAskedFor records are read, and if the register has more, the result is true. Only fifty records are read if the
// register is not known to have any (isKnownToHaveRecords) and the open configuration has none.
bool registerKeepsState(Session& session, const Database& database, bool isKnownToHaveRecords);

// Whether an upload would delete all records of the register, because the open configuration has none. At most fifty of
// the register's records are read to find out.
bool onlyRegisterHasRecords(Session& session, const Database& database);

// Whether an upload would replace a stock on the register by a different one from the open configuration. Also true if
// the configuration has more than mostAskedFor articles, because the stocks of the others are not compared.
bool uploadChangesStock(Session& session, const Database& database);
// Compares two stocks as numbers. An empty text counts as 0: without a stock in the file, the register has 0 after the
// upload.
bool stocksDiffer(const QString& onRegister, const QString& inFile);

// Texts that only the register has, because the download could not read their record or had to shorten them. The
// constructor reads these texts before the upload, and putBack() sends them again after it. Values that the user has
// typed since the download are not replaced. withShortened: whether to read the shortened texts as well, which takes
// longer. false is enough for the warning that the user gets before an upload.
class UnstoredTexts {
 public:
  UnstoredTexts(Session& session, const Database& database, bool withShortened);

  // Records that the download could not read, such as "2-15" for record 15 of type 2. unreadableRecords(): the register
  // has refused again to report them. registerOnlyRecords(): the register has reported them now, and has texts in them
  // that the file lacks. These texts may be another shop's.
  const QStringList& unreadableRecords() const { return unreadable_; }
  const QStringList& registerOnlyRecords() const { return registerOnly_; }
  QStringList putBack(Session& session) const;  // returns the records that the register refused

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

// Returns a line for the log that names records which still have their former data on the register after the upload.
// These data may be another shop's.
QString keptRecordsLine(const Session& session, const QStringList& records);

}  // namespace configurator
