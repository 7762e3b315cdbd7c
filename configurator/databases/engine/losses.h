#pragma once

#include <algorithm>

#include "configurator/databases/engine/format.h"

// Finds what the register would lose by an upload that clears a database. If there are many records, not all of them
// are asked for.
namespace configurator {

// Whether ask() is true for any of the records. Each call asks the register while the user waits, so at most
// mostAskedFor records are asked for. If there are more, the result is true.
inline constexpr int mostAskedFor = 250;
template <typename Records, typename Question>
bool isTrueOfAnyOrTooMany(Records&& records, const Question& ask) {
  int asked = 0;
  return std::ranges::any_of(records, [&](const auto& record) { return ++asked > mostAskedFor || ask(record); });
}

// Whether the register itself keeps data with any of the records, such as the balance of a customer account.
// isKnownToHaveRecords: the register is known to have records. Up to mostAskedFor records of the register are read, but
// only fifty if isKnownToHaveRecords is false and the open configuration has no records either.
bool registerKeepsState(Session& session, const Database& database, bool isKnownToHaveRecords);

// Whether an upload would delete all records of the register, because the open configuration has none.
bool onlyRegisterHasRecords(Session& session, const Database& database);

// Whether an upload would replace a stock on the register by a different one from the open configuration.
bool uploadChangesStock(Session& session, const Database& database);
// Compares two stocks as numbers. An empty text counts as 0: without a stock in the file, the register has 0 after the
// upload.
bool stocksDiffer(const QString& onRegister, const QString& inFile);

// Texts that only the register has, because the download could not read the record or had to shorten the text. The
// constructor reads them before the upload, and putBack() sends them again after it. What the user has typed since the
// download is not replaced. withShortened: whether to read shortened texts too, which takes longer. The warning before
// an upload does not need them.
class UnstoredTexts {
 public:
  UnstoredTexts(Session& session, const Database& database, bool withShortened);

  // Both return records that the download could not read: "2-15" is record 15 of type 2. The register still refuses to
  // report the unreadableRecords(). It now reports the registerOnlyRecords(), whose texts may be another shop's.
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

// Returns a log line that names records in which the register still has its former data after the upload. These may be
// another shop's.
QString keptRecordsLine(const Session& session, const QStringList& records);

}  // namespace configurator
