#pragma once

#include <QStringList>
#include <optional>

#include "common/fields.h"
#include "configurator/core/datafiles.h"
#include "configurator/databases/engine/database.h"
#include "configurator/databases/engine/field.h"
#include "platform/boxes.h"
#include "platform/record.h"

// Each database of the register is described once, by constant tables in a file of descriptions/. Transfers, checks,
// the editor and the workspace work from these tables.
namespace configurator {

class RecordWindow;
enum class Editor;
struct Format;

struct Address {
  int type;
  int number;
};

struct RecordContext {
  Session& session;
  const Database& database;
  const Format& format;
  Address address{};
  QStringList state{};  // what the register itself keeps with the record, such as a balance; only editors fill this in
  bool isNew = false;   // the register does not have the record yet
  // The register refused to report the record during the download, so the file has only what the user has typed since.
  bool downloadFailed = false;

  bool isOnRegister() const;
};

// The texts with which the program reports errors, refusals and a missing database.
struct ReportTexts {
  // The names that error boxes and the trace file show for the module and the routine in which an error occurred.
  struct Routines {
    const char* module;
    const char* probe;
    const char* readFormat;
    const char* check;
    const char* load;  // reads the records from their file
    const char* save;
    const char* readFileFormat = nullptr;  // null: the name is `readFormat` with "SUFILE" behind it
    const char* suffix = nullptr;  // ends the name of the routine that checks the file; null: the file's abbreviation
    const char* state = nullptr;   // reads a record's state, such as a balance, from the files
    Caption errorPrefix{Text{576}, " %1 : "};  // begins the error box; "%1" is the routine
  };
  // Texts about a download or an upload of the database. If a caption is empty, the log gets a general text instead.
  struct Transfer {
    const char* routine;    // the name under which errors are reported
    Caption refusalText{};  // the log's line about a refused record; "%1" is the register's code, "%2" the record
    // The log's headline about an error that ends the transfer. "%1" is the error's number, "%2" its description. If
    // there is no "%2", the description follows on a line of its own.
    Caption abortText{};
    // Lines in the trace file about a record that an upload sends again after a refusal, see Protocol::maxAttempts. The
    // first text is for the first refusal, the second one for the second. "%1" is the register's code, "%2" the record.
    // Empty: all lines have a general text.
    std::span<const Caption> attemptTexts{};
    const char* separator = " - ";  // between the type of a record and its number
  };
  // What the user is told when a database cannot be used, for example because the register does not have it.
  struct AbsenceTexts {
    Caption line{};        // in the main window's list; empty: a general reason, followed by failureSuffix
    Caption boxText{};     // in a box, during a download and in the check before an upload; empty: there is no box
    bool isListed = true;  // false: the list gets a line only if the register is silent
  };

  const char* failureSuffix;  // ends the line in the main window's list that says why the database cannot be used
  Routines routines;
  Transfer download;
  Transfer upload;
  AbsenceTexts unavailable{};  // the register lacks the database, or refuses a question about it
  AbsenceTexts unformatted{};  // the length of the database's descriptions is 0
};

// The commands by which the program reads the database from the register and sends it back.
struct Protocol {
  enum class Transport { Commands, DatabaseControl };
  enum class Operation { Probe = 0, Information = 2, Read = 13, Write = 20 };
  // The information record is an answer in which the register reports most sizes of a database at once, as a list of
  // 16-bit words. Words 0 and 1 are not used. The format numbers, which are sizes such as the length of a description,
  // begin at word 2. The lengths of the totals follow (see TotalNumbers), then the counts of records.
  struct InformationLayout {
    int formatNumberCount;  // how many format numbers are read from the record; another command asks for the others
    int totalsOffset;       // the word at which the lengths of the totals begin
    // What happens if the register refuses to report the format numbers that are not in the information record. True:
    // a download fails. False: the download goes on with 0 for these numbers.
    bool needsAllNumbers = false;
  };

  int number;             // begins the number of each operation: 32 in 3213
  Transport transport;    // how records are read and sent
  bool hasProbe = false;  // a separate command can ask whether the register has the database
  std::optional<InformationLayout> informationLayout{};  // nullopt: commands ask for the whole format
  int type = 0;                                          // the number of the type, if all records are of one type
  const char* readSuffix = "";                           // last field of the command that reads a record
  int maxAttempts = 1;                                   // how often an upload sends a record before its refusal counts
  bool (*mayBeRefused)(Address address) = nullptr;       // true: some registers lack the record; its refusal is ignored
  bool needsName = false;  // the database cannot be used if the register refuses to report the format's name

  constexpr devices::Database databaseId() const { return static_cast<devices::Database>(number); }
  constexpr int operation(Operation kind) const { return 100 * number + static_cast<int>(kind); }
};

// The layout of the data file. The file begins with a header. If the database has totals, a record with their lengths
// follows. The records of the database come last.
struct DataFileLayout {
  static constexpr int BinaryCounts = 0;

  int recordLength;
  int headerRecordCount = 1;  // length of the header, in records
  int countsOffset = 46;      // where the header has the counts of records
  int countWidth;             // characters of each count in the header; BinaryCounts: the counts are binary words
  bool mayLackCount = false;  // a missing count is read as 0, and not treated as damage
  int spareByteCount = 0;     // how many unused bytes, filled with zeros, follow the counts in FormatTable::counts
  // The file may list the lengths of the totals in another order than the register. This function converts a position
  // in the file's list into the position in the register's list. Null: both lists have the same order.
  int (*toRegisterIndex)(int position) = nullptr;
  // Adds further values, such as the file's version, to the preamble of a new file. The preamble is everything before
  // the first record of the database: the header and, if the database has totals, a record with the lengths of the
  // totals.
  void (*fillPreamble)(platform::Record& preamble) = nullptr;
  // Reads the format from a header with a special layout. Null: the header has the usual layout, see newPreamble().
  Format (*parseHeader)(const platform::Record& header) = nullptr;
};

// The files that hold the database on a pen drive.
struct ExchangeFiles {
  const char* formatFile;      // has a line for the format numbers, one for each set of totals, one for the counts
  int formatNumberCount;       // how many format numbers are read from formatFile; the others count as 0
  bool mayLackTotals = false;  // some registers leave out the line of the last set of totals
  bool hasCounts = true;       // false: the file has no line for the counts, so formatFromFile() returns 0 records
  // Calculates the number of records from the counts in formatFile, if this file does not have the number itself.
  // For tickets, the file has the number of companies and how many tickets each company has.
  int (*recordCount)(const common::Fields& counts) = nullptr;
  const char* recordFile;
  bool countsEmptyLines = false;                    // whether an empty line counts as a record
  std::span<const char* const> recordFileCopies{};  // further files with the same values, but descriptions of their own
  // The file with the values that the register itself keeps for each record, such as the balance of an account. It has
  // a line for each record.
  const char* stateFile = nullptr;
  int firstStateField = 0;  // the field of a line at which these values begin, counted from 0
};

// An editor can list the sizes of its database, such as the length of a description. DisplayRule says when a size is
// listed as a number. Otherwise it is listed as "N.A.". UnlessFirstIsZero is for totals, which have up to three sizes,
// see TotalNumbers: if the first one is 0, all are listed as "N.A.".
enum class DisplayRule { Always, UnlessZero, UnlessFirstIsZero };

// One of the sizes that the register reports for a database, such as the length of a description. FormatTable::numbers
// lists these sizes in the order of the data file's header.
struct FormatNumber {
  Caption caption;
  int position;  // position, from 1, in the register's own order, which its answers and the files on a pen drive use
  DisplayRule displayRule = DisplayRule::UnlessZero;
};

// A total that the register keeps with each record, such as the sales of a department. For each total, the register
// reports one to three lengths, which are numbers of digits. One: the length of the sum. Two: the lengths of the sum
// and of the quantity. Three: the lengths of the sum, of the sum in other currencies and of the quantity.
struct TotalNumbers {
  Caption caption;
  int lengthCount = 1;
  DisplayRule displayRule = DisplayRule::UnlessZero;
};

struct TotalSet {
  Caption heading;
  std::span<const TotalNumbers> totals;

  constexpr int lengthCount() const {
    int sum = 0;
    for (const TotalNumbers& total : totals)
      sum += total.lengthCount;
    return sum;
  }
};

// A size that is compared between the data file and the register before an upload. The size is either a count, such as
// the number of records, or a format number, such as the length of a description.
struct Comparison {
  enum class Kind { Count, FormatNumber };
  // Tells which difference between the two sizes is a mismatch. Greater: the file's size is greater than the
  // register's. Different: any difference.
  enum class Mismatch { Greater, Different };

  Kind kind;
  int index;      // position of the count, from 0, or of the format number, from 1
  int result;     // what the check returns if there is a mismatch
  int count = 1;  // how many consecutive sizes are compared; the second has the result `result` + 1
  bool (*isWaived)(const Format& configurationFormat, const Format& registerFormat) = nullptr;
  Mismatch mismatch = Mismatch::Greater;
};

// The register reports the format of a database, that is, its sizes and fields, as a list of numbers. This table tells
// what each number means.
struct FormatTable {
  // An editor can have a page that lists the sizes of the database, such as the length of a description. Page says
  // which sizes are listed.
  struct Page {
    Caption heading{};                       // above the values of FormatTable::numbers
    Caption unnamedType{};                   // caption of each type without a name; empty: such types are not listed
    std::span<const int> listedPositions{};  // positions in FormatTable::numbers, from 1, of those to list; empty: all
    std::size_t totalSetCount = std::dynamic_extent;  // how many sets of totals are listed
  };

  Page page{};
  std::span<const FormatNumber> numbers;
  int amountDigitsPosition = 0;  // the format number that tells how many digits an amount can have
  int (*decimals)(const Session& session, const Format& format) = nullptr;  // decimals of amounts; null: two
  // True: the database counts as not formatted if the length of its descriptions is 0. On models without format
  // commands, this is so even if the flag is false. An editor can ignore the flag, see
  // ProbeOptions::ignoresDescriptionLength.
  bool needsDescriptionLength = false;
  std::span<const TotalSet> totals;
  std::span<const Caption> countCaptions;  // captions of the counts; the last one counts the records, or their types
  std::span<const Caption> typeNames{};    // names of the first types of record
  int maxTypes = 0;                        // 0: all records are of one type
  int reservedRecordCount = 0;  // how many records at the end belong to the register; they are read, but never sent
  std::span<const Comparison> comparisons;
  // Stores in session.limits the number of records that other data can refer to. For example, each PLU belongs to a
  // department, so the editor of PLUs must know how many departments there are.
  void (*setLimits)(Session& session, const Format& format) = nullptr;

  constexpr bool hasTypes() const { return maxTypes > 0; }
  constexpr int numberOfRecordCounts() const { return static_cast<int>(countCaptions.size()) + maxTypes; }
  constexpr int totalsLengthCount() const {
    int sum = 0;
    for (const TotalSet& set : totals)
      sum += set.lengthCount();
    return sum;
  }
};

struct Message {
  Caption text;
  platform::boxes::Icon icon = platform::boxes::Icon::Information;
  const char* title = "";
};

struct EditorDescription {
  // If a caption is empty, its menu entry, legend or hint is left out of the window.
  struct Captions {
    Caption title;
    Caption titleOnFile;
    Caption recordMenu{};
    Caption formatMenu{};
    Caption type{};
    Caption legend{};  // heading of the list that explains the types
    Caption legendHint{};
    Caption record;
    Caption recordHint{};
    Caption row;  // "%1" is the number of the record's row in the table
    Caption sendHint{};
    Text newValues = Text{139};
    Text faults = Text{94};
    Text formatName = Text{167};
  };
  struct Messages {
    Message absent{{Text{711}}};      // the register does not have the database
    Message unreadable{{Text{711}}};  // the register has the database but refuses a question about it
    Message notFormatted{{Text{711}}};
    Message empty{{Text{711}}};
    Caption noFile;
    Message notRead;  // "%1" is the result code
    Message notSent{{Text{1510}, "%1"}, platform::boxes::Icon::Critical};
    Message locked{{Text{761}}, platform::boxes::Icon::Warning};
    Caption unsaved{};  // asks whether changes to record "%1" may be lost; empty: the usual question
    // Suffix of a line in the main window's list, for example "(PRM)". The line says why the editor did not open.
    // - null: the usual suffix, ReportTexts::failureSuffix
    // - "": the list gets no line
    // If the register does not answer, the line is always written, with the usual suffix.
    const char* failureSuffix = nullptr;
  };
  // Names for the report of an error that occurs while changes are applied.
  struct ErrorNames {
    const char* window;
    const char* routineName;
    const char* boxPrefix;  // replaces `routineName` in the error box
  };
  // What an editor requires of the register before it opens, where this differs from a transfer. Both first ask the
  // register for the sizes and fields of the database.
  struct ProbeOptions {
    bool ignoresDescriptionLength =
        false;                      // opens even if the length of the descriptions is 0, on models with format commands
    bool toleratesRefusal = false;  // opens even if an older register refuses to report some of the sizes
    bool needsName = false;         // does not open if the register refuses to report the format's name
    std::size_t totalSetCount = 0;  // how many sets of totals the editor asks for; a transfer asks for all
  };

  Captions captions;
  Messages messages;
  ErrorNames errorNames;
  ProbeOptions probeOptions{};
  const char* helpPage = "HelpREP.txt";  // the help page about the editor
  bool trimsValues = false;              // padding is removed from the values shown and sent
  std::span<const int> rowOrder{};       // columns whose rows come first; the others follow in ascending order
  int (*reservedCount)(const Session& session) =
      nullptr;  // how many records at the end of each type the user cannot choose
  bool (*isEmpty)(const RecordContext& record) = nullptr;   // true: treated like a database without records
  bool (*isLocked)(const RecordContext& record) = nullptr;  // true: the record cannot be changed
  QWidget* (*makePanelButton)(RecordWindow& editor) =
      nullptr;  // creates a further panel and returns the button that shows it
};

struct Database {
  const DataFile& dataFile;
  Editor editorId;  // see shell/editors.h
  ReportTexts reportTexts;
  Protocol protocol;
  DataFileLayout fileLayout;
  const ExchangeFiles* exchangeFiles;  // null: pen drives do not have the database
  FormatTable formatTable;
  std::span<const Field> fields;
  // Values that the register itself keeps with a record, such as the balance of an account. The data file has them in a
  // second record behind the record itself.
  std::span<const Field> stateFields{};
  EditorDescription editor;

  constexpr int headerLength() const { return fileLayout.headerRecordCount * fileLayout.recordLength; }
  constexpr int filePreambleLength() const {
    return headerLength() + (formatTable.totals.empty() ? 0 : fileLayout.recordLength);
  }
  constexpr qsizetype recordOffset(int recordNumber) const {  // records count from 1
    return filePreambleLength() + qsizetype{recordNumber - 1} * fileLayout.recordLength * (stateFields.empty() ? 1 : 2);
  }
};

}  // namespace configurator
