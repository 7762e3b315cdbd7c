#pragma once

#include <algorithm>
#include <limits>
#include <span>

#include "configurator/configurations/datafiles.h"
#include "configurator/databases/engine/database.h"
#include "configurator/databases/engine/fieldrules.h"
#include "devices/controls.h"

// How a register database is described: once, as the constant tables of a file of its own. Transfers, checks, the
// editor and the listings all work from them. departments.cpp is the fullest example.
namespace configurator {

struct Format;

// Words of the language table and what follows them: {Text{150}, "1"} reads "Prezzo 1".
struct Caption {
  Text text;
  const char* after = "";
};

// A number that tells what the database can hold. The table has them in the order of the file's header.
struct FormatNumber {
  Caption caption;
  int place;  // in the register's own order: in its information record, its answers and its pen drive's files
};

// The numbers about one of the register's totals: the length of the sum, of the sum in other currencies, of the count.
struct TotalNumbers {
  Caption caption;
  int words = 1;
  bool alwaysListed = false;  // also when the register does not have the total
};

struct Place {
  enum class File { Main, Side };
  int offset;
  int width;
  File file = File::Main;
};

// Which registers have a field: those whose format number lies within the bounds.
struct Kept {
  int number = 0;  // from 1; 0: every register has it
  int from = 1;
  int mostInFile = std::numeric_limits<int>::max();  // older files have blanks there, which read as a high number
  bool inFileOnly = false;                           // a linked register has the field whatever it tells
};

// How the editor shows a field.
enum class Row {
  Shown,
  Free,      // can be changed abroad even while the register may only be looked at
  Currency,  // only in the payment forms that are another currency
  Fixed,     // the register itself minds it
  Hidden,    // goes back to the register as it was read; a whole transfer leaves out a 0
};

// A field of a record. The table has them in the register's own order, in which they are answered and written, on the
// line as in its pen drive's files.
struct Field {
  static constexpr int FirstColumn = 2;  // of the description, in every database

  Caption caption;
  Place place;  // in the record of the file
  int column;   // of the workspace's grid; the editor has its rows in the same order
  Kept kept{};
  Rule rule{};
  int partner = 0;  // the field that the rule looks at too, so many lines further on
  Row row = Row::Shown;
  Text alone{};  // its caption when the register does not have the partner
};

// What must not be greater in a file than on the register that it is written to.
struct Comparison {
  enum class What { Count, FormatNumber };
  What what;
  int index;     // a count from 0, a format number from 1
  int result;    // of the check, when the file's is greater
  int many = 1;  // so many counts, each with a result of its own
};

// Where the register keeps a record.
struct Address {
  int type;
  int number;
};

// What the register's information record holds from these words on; the format numbers begin at word 2.
struct Information {
  int numbers;  // how many format numbers
  int totals;
  int counts;
};

// What errors in boxes and in the trace file call the database's own routines.
struct Routines {
  const char* module;
  const char* download;
  const char* upload;
  const char* probe;
  const char* information;
  const char* check;
  const char* load;  // into the workspace
  const char* save;
};

// Two fields that name a promotion: its kind and its number within the kind.
struct PromotionLink {
  int form = 0;  // their columns; 0: records have no promotion
  int kind = 0;
};

struct Database {
  enum class Transport { Commands, DatabaseTransfer };
  enum class Operation { Probe = 0, Information = 2, Read = 13, Write = 20 };

  // On the register
  devices::Database number;
  Transport transport;
  int type = 0;  // that every request names, where all records are of one type
  Information information;

  // In the program
  const DataFile& file;
  const char* nameInLog;
  const char* window;  // its editor's name
  Routines routines;
  Text record;          // a single one
  int CodiceChiamante;  // of its editor, and its place in DbSalvato

  // In a configuration
  int recordLength;
  int headerRecords = 1;  // so many records' length
  const char* structureFile;
  int structureNumbers;                           // so many of its format numbers mean what they mean elsewhere
  bool mayLackTotals = false;                     // some registers leave out the line of the second set there
  const char* exchangeFile;                       // the records on a pen drive
  bool emptyLines = false;                        // count there as records
  std::span<const char* const> exchangeCopies{};  // files that the register wants to be the same
  int (*storedTotal)(int position) = nullptr;     // which number about the totals stands there; none: they are in order

  // Its format
  std::span<const FormatNumber> format;
  int listedNumbers;         // so many are listed also when they are 0
  int amountDigits = 0;      // the format number that tells the most digits of an amount
  bool lengthTells = false;  // no register has the database unless its descriptions have a length
  std::span<const TotalNumbers> totals;
  bool wholeTotals = false;  // a total without its first number is not listed at all
  std::span<const Caption> counts;
  std::span<const Text> types{};  // names of the first types of record
  int mostTypes = 0;              // 0: all records are of one type
  std::span<const Comparison> comparisons;
  bool (*passes)(int result, const Format& file, const Format& ecr) = nullptr;  // a file with this result

  // Its records
  std::span<const Field> fields;
  std::span<const Text> flags{};                    // names of the first ones
  int linkedFlags = 0;                              // so many follow the other fields and are not the user's
  int ownRecords = 0;                               // the last ones are the register's own, which are only read
  int attempts = 1;                                 // to write a record that the register refuses
  bool (*mayBeRefused)(Address address) = nullptr;  // some registers do not have it
  bool (*isLocked)(const Session& session, const Format& format, Address address) = nullptr;  // nobody may change it
  bool (*isCurrency)(Address address, bool onRegister) = nullptr;
  const char* flagsToRegister = nullptr;  // what the editor sends, whatever flags are ticked
  // The last release of "QLP120FX" that wants descriptions in capitals; null: they go as they are to every register.
  const char* capitalsFromFile = nullptr;
  const char* capitalsFromEditor = nullptr;
  PromotionLink promotion{};
  Text unsaved{};  // begins the question whether changes may be lost; none: it is not asked

  constexpr int operation(Operation which) const { return 100 * static_cast<int>(number) + static_cast<int>(which); }
  constexpr int headerLength() const { return headerRecords * recordLength; }
  // Records count from 1; the numbers about the totals lie between the header and the first of them.
  constexpr qsizetype positionOf(int index) const { return headerLength() + qsizetype{index} * recordLength; }
  constexpr int totalWords() const { return information.counts - information.totals; }
  constexpr int countWords() const { return static_cast<int>(counts.size()) + mostTypes; }
};

// Whether the fields follow each other in the record without a gap or an overlap, and fit into it.
constexpr bool fillRecord(std::span<const Field> fields, int recordLength) {
  const auto inRecord = [](const Field& field) { return field.place.file == Place::File::Main; };
  int end = 0;
  for (auto left = std::ranges::count_if(fields, inRecord); left > 0; --left) {
    const auto next =
        std::ranges::find_if(fields, [&](const Field& field) { return inRecord(field) && field.place.offset == end; });
    if (next == fields.end())
      return false;
    end += next->place.width;
  }
  return end <= recordLength;
}

// Whether there is a caption for every number that the register tells of its totals, which come in two like sets.
constexpr bool nameTotals(std::span<const TotalNumbers> totals, Information information) {
  int words = 0;
  for (const TotalNumbers& total : totals)
    words += total.words;
  return 2 * words == information.counts - information.totals;
}

}  // namespace configurator
