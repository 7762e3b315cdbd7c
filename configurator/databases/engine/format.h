#pragma once

#include <QString>
#include <vector>

#include "configurator/databases/engine/description.h"
#include "platform/record.h"

namespace configurator {

// What a database can hold and how many records it has, on a register or in a configuration.
struct Format {
  QString description;       // the register's own name for it
  std::vector<int> numbers;  // as the file has them
  std::vector<int> totals;   // the numbers about the totals, in the register's order
  std::vector<int> counts;   // of records; in a database with types: of types, then of each type's records
  bool fromFile = false;

  int number(int index) const { return numbers.at(static_cast<std::size_t>(index - 1)); }
};

Format emptyFormat(const Database& database);  // all its numbers are 0
// Counts come from outside: more types, or more records, than the header can tell are OutOfRange.
enum class Counted { InHeader, OnPenDrive };
Format checked(const Database& database, Format format, Counted where = Counted::InHeader);

int placeWidth(const RecordView& record, const Field& field);  // a register and a pen drive judge lengths themselves
const Field& descriptionField(const Database& database);
bool keeps(const Format& format, const Field& field);
bool lacksPrice(const Format& format, const Field& field);  // a price of which the format has fewer
int descriptionLength(const Database& database, const Format& format);
int amountDecimals(const Session& session, const Database& database, const Format& format);
int flagBits(const RecordView& record);
std::vector<Address> addresses(const Database& database, const Format& format);       // in the order of the file
std::vector<Address> usersAddresses(const Database& database, const Format& format);  // without the register's own
int offeredRecords(const RecordView& record);  // by an editor, of the record's type
bool isLocked(const RecordView& record);

QString fieldCaption(const RecordView& record, const Field& field);
QString nameOf(const Database& database, Address address, const char* joint = "-");  // "2-15" where it has types
QString databaseName(const Texts& texts, const Database& database);

}  // namespace configurator
