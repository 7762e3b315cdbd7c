#pragma once

#include <algorithm>

#include "configurator/databases/engine/format.h"

// What a load that clears a database takes from the register and does not bring back.
namespace configurator {

// Whether the register says yes to a question about one of these records. The user waits for the answer before he is
// asked anything, so it is yes too where that many have not told.
inline constexpr int mostAskedFor = 250;
template <typename Records, typename Question>
bool tellsOfAny(Records&& records, const Question& ask) {
  int asked = 0;
  return std::ranges::any_of(records, [&](const auto& record) { return ++asked > mostAskedFor || ask(record); });
}

// Whether the register itself keeps something with the records: the balance of an account, the day of its last sale.
// hasRecords: it is known to have some, so that more of them are asked for.
bool keepsState(Session& session, const Database& database, bool hasRecords);

// Whether the open configuration has no records, and the register has some.
bool deletesAll(Session& session, const Database& database);

// Whether it has counted on since the open configuration was read, whose stock a load would give it. A stock is
// compared as a number, and one that the file does not have is 0 after the load.
bool hasCountedOn(Session& session, const Database& database);
bool isOtherCount(const QString& onRegister, const QString& inFile);

// What only the register has: the records that a download could not read, which have no content of their own but for
// what was typed since, and the texts that the files had to shorten. Made before the register is loaded, this asks for
// them again. The question before a load does not speak of the texts, so nobody waits for them there.
class UnstoredTexts {
 public:
  UnstoredTexts(Session& session, const Database& database, bool withShortened);

  // By their numbers.
  const QStringList& lost() const { return lost_; }  // the register refuses to tell them now too
  const QStringList& own() const { return own_; }    // it has something there, which may be another shop's
  QStringList putBack(Session& session) const;       // after the load; gives those that it does not take

 private:
  struct Record {
    Address address;
    QStringList texts;
  };
  const Database* database_;
  std::vector<Record> kept_;
  QStringList lost_;
  QStringList own_;
};

// The line of a report for records in which another shop's data may stay.
QString keptRecords(const Session& session, const QStringList& records);

}  // namespace configurator
