#pragma once

#include <QString>
#include <vector>

#include "configurator/configurations/datafiles.h"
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

struct Probe {
  Format format;
  QString refusal;  // why the linked register has not told the format; empty when it has
  int code = 0;     // of the question that failed; 0 with a refusal: the register has no such database
};
Probe probeRegister(Session& session, const Database& database);

// What tells the database's format in the open configuration; missing when it does not have the database.
QString formatFile(const Session& session, const Database& database);
Format fileFormat(const Session& session, const Database& database);

// The file's header, and the record with the numbers about the totals that follows it.
platform::Record headerRecord(const Session& session, const Database& database, const Format& format);
Format headerFormat(const Database& database, const platform::Record& header);
platform::Record validityRecord(const Database& database, const Format& format);

const Field& descriptionField(const Database& database);
bool keeps(const Format& format, const Field& field);
int descriptionLength(const Database& database, const Format& format);
int flagBits(const Database& database, const Format& format);                         // at most 16
std::vector<Address> addresses(const Database& database, const Format& format);       // in the order of the file
std::vector<Address> usersAddresses(const Database& database, const Format& format);  // without the register's own

// The format as the user reads it.
struct FormatLine {
  enum class Kind { Heading, Number, Detail };  // a detail belongs to the number above it
  Kind kind;
  QString caption;
  QString value{};
};
std::vector<FormatLine> formatLines(const TestiLingua& texts, const Database& database, const Format& format);
QString captionText(const TestiLingua& texts, const Caption& caption);
QString fieldCaption(const TestiLingua& texts, const Database& database, const Format& format, const Field& field);
QString databaseName(const TestiLingua& texts, const Database& database);

}  // namespace configurator
