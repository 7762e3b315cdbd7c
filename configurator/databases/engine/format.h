#pragma once

#include <QString>
#include <vector>

#include "configurator/databases/engine/description.h"
#include "platform/record.h"

namespace configurator {

// The sizes and fields of a database and the number of its records, on a register or in files.
struct Format {
  QString name;                      // the register's name for the format
  std::vector<int> formatNumbers;    // in the order of the data file's header
  std::vector<int> lengthsOfTotals;  // lengths of the totals, in the register's order
  std::vector<int> counts;  // of records; with types: how many types there are, then how many records each type has
  bool isForFiles = false;

  int formatNumberAt(int position) const { return formatNumbers.at(static_cast<std::size_t>(position - 1)); }
};

Format emptyFormat(const Database& database);  // with all numbers 0
enum class CountLocation { InHeader, OnPenDrive };
// Checks the number of record types and the number of records of each type. Throws OutOfRange if a number is negative
// or too high, but sets it to 0 if it belongs to a type that is not in use. A type can have as many records as the
// count in the data file's header can hold. On a pen drive, up to 9999 are allowed, unless the header has binary
// counts.
Format withValidCounts(const Database& database, Format format, CountLocation location = CountLocation::InHeader);

// The most characters that the field has room for. Only data files have fixed widths: for a register or a pen drive
// there is no limit, and the result is the highest int.
int maxWidth(const RecordContext& context, const Field& field);
const Field& descriptionField(const Database& database);
bool hasField(const Format& format, const Field& field);
// Whether the field is a second or further price that the register or the file does not have.
bool lacksPrice(const Format& format, const Field& field);
int descriptionLength(const Database& database, const Format& format);
int amountDecimals(const Session& session, const Database& database, const Format& format);
int availableFlagCount(const RecordContext& context);
std::vector<Address> recordAddresses(const Database& database, const Format& format);  // in the order of the file
// Like recordAddresses(), but without the last records if they are reserved for the register, see
// FormatTable::reservedRecordCount.
std::vector<Address> unreservedRecordAddresses(const Database& database, const Format& format);
int editableRecordCount(const RecordContext& context);  // how many records of this type the editor lets the user choose
bool isLocked(const RecordContext& context);

QString fieldCaption(const RecordContext& context, const Field& field);
// Returns "2-15" for record 15 of type 2. In a database without types, returns only the number of the record.
QString addressText(const Database& database, Address address, const char* separator = "-");
QString databaseName(const Texts& texts, const Database& database);

}  // namespace configurator
