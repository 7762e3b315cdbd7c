#pragma once

#include <QStringList>
#include <optional>

#include "common/fields.h"
#include "configurator/core/datafiles.h"
#include "configurator/databases/engine/database.h"
#include "configurator/databases/engine/field.h"
#include "platform/boxes.h"
#include "platform/record.h"

// How a register database is described: once, as the constant tables of a file of its own in descriptions/. Transfers,
// checks, the editor and the workspace all work from them, and none of them asks which database it serves.
namespace configurator {

class RecordWindow;
enum class Editor;
struct Format;

// Where the register keeps a record.
struct Address {
  int type;
  int number;
};

// A record that the user works on.
struct RecordView {
  Session& session;
  const Database& database;
  const Format& format;
  Address address{};
  QStringList state{};  // what the register keeps with it, where an editor has read that
  bool isNew = false;   // the register does not have it yet

  bool onRegister() const;
};

// What the program calls the database.
struct Names {
  // In boxes about errors and in the trace file.
  struct Routines {
    const char* module;
    const char* probe;
    const char* information;
    const char* check;
    const char* load;  // into the workspace
    const char* save;
    const char* informationOnFile = nullptr;  // null: that of the register with "SUFILE"
    const char* suffix = nullptr;             // of the checks of its file; null: the file's own three letters
    const char* state = nullptr;              // reads that of a record from the files
    Caption failed{Text{576}, " %1 : "};      // opens the box of those that ask for the format; "%1" is the routine
  };
  // A whole transfer and its lines in the log; without one, the usual line serves.
  struct Transfer {
    const char* routine;
    Caption refused{};                    // "%1" is the register's code, "%2" the record
    Caption brokeOff{};                   // "%1" is the number of the error; its words, "%2", follow if left out
    std::span<const Caption> attempts{};  // in the trace file, for each one that is refused; "%1" and "%2" as above
    const char* joint = " - ";            // between the type of a record and its number
  };
  // What is said of a register that does not have the database.
  struct Lack {
    Caption line{};  // in the main window's list; without one, the usual reason and inLog
    Caption box{};   // interrupts a download, or the check before a load
    bool isListed = true;
  };

  const DataFile& file;
  Editor editor;      // shell/editors.h has how it is opened, and its caller code
  const char* inLog;  // ends the line that tells that a register does not have it
  Routines routines;
  Transfer download;
  Transfer upload;
  Lack untold{};       // it refuses a question
  Lack unformatted{};  // its descriptions have no length
};

// How the register is asked.
struct Protocol {
  enum class Transport { Commands, DatabaseTransfer };
  enum class Operation { Probe = 0, Information = 2, Read = 13, Write = 20 };
  // The information record has the format numbers from word 2 on; the counts follow the numbers about the totals.
  struct Information {
    int numbers;               // so many of them; a command asks for the others
    int totals;                // the word at which those begin
    bool needsOthers = false;  // else a register that refuses them does not have their fields
  };

  int number;                                       // opens its operations: 32 in 3213
  Transport transport;                              // of the records
  bool probed = false;                              // a command of its own tells whether the register has it
  std::optional<Information> information{};         // none: commands ask for all of the format
  int type = 0;                                     // that every request names, where all records are of one type
  const char* readEnd = "";                         // last field of the command that reads a record
  int attempts = 1;                                 // to write a record that the register refuses
  bool (*mayBeRefused)(Address address) = nullptr;  // some registers do not have it
  bool needsName = false;                           // a format whose name is refused counts as not told

  constexpr devices::Database database() const { return static_cast<devices::Database>(number); }
  constexpr int operation(Operation which) const { return 100 * number + static_cast<int>(which); }
};

// In a configuration: a header, a validity record with the numbers about the totals unless there are none, the records.
struct File {
  static constexpr int InWords = 0;

  int recordLength;
  int headerRecords = 1;                       // so many records' length
  int countsAt = 46;                           // in the header
  int countWidth;                              // of the texts in which the header has its counts, or InWords
  bool mayLackCount = false;                   // one that is no number counts as 0, and not as damage
  int spareCount = 0;                          // so many bytes that read 0 stand before the counts of the types
  int (*storedTotal)(int position) = nullptr;  // which number about the totals stands there; none: they are in order
  // The header is filled up with blanks and the validity record with zero bytes, but for what this puts in. It is given
  // the two together.
  void (*fill)(platform::Record& preamble) = nullptr;
  Format (*ownHeader)(const platform::Record& header) = nullptr;  // reads one that is not laid out as usual
};

// What a touch register writes to a pen drive.
struct ExchangeSet {
  const char* structureFile;   // a line for the format numbers, one for each set of totals, one for the counts
  int structureNumbers;        // so many of its format numbers mean what they mean elsewhere
  bool mayLackTotals = false;  // some registers leave out the line of the last set
  bool tellsCounts = true;     // else the lines of the records are counted
  int (*records)(const common::Fields& counts) = nullptr;  // where the line does not begin with their number
  const char* recordFile;
  bool emptyLines = false;                // count there as records
  std::span<const char* const> copies{};  // files that the register wants to be the same
  const char* stateFile = nullptr;        // has a line for each record too
  int stateFrom = 0;                      // the field of that line at which the state begins
};

// A listing of the format shows "N.A." for what the register does not have.
enum class Listed { Always, UnlessZero, UnlessFirstIsZero };

// A number that tells what the database can hold. The table has them in the order of the file's header.
struct FormatNumber {
  Caption caption;
  int place;  // in the register's own order: in its information record, its answers and its pen drive's files
  Listed listed = Listed::UnlessZero;
};

// The numbers about one of the register's totals: the length of the sum, of the sum in other currencies, of the count.
struct TotalNumbers {
  Caption caption;
  int words = 1;
  Listed listed = Listed::UnlessZero;
};

struct TotalSet {
  Caption heading;
  std::span<const TotalNumbers> totals;

  constexpr int words() const {
    int sum = 0;
    for (const TotalNumbers& total : totals)
      sum += total.words;
    return sum;
  }
};

// What must fit between a file and the register that it is written to.
struct Comparison {
  enum class What { Count, FormatNumber };
  enum class Misfit { Greater, Different };  // the file's

  What what;
  int index;     // a count from 0, a format number from 1
  int result;    // of the check, when it does not fit
  int many = 1;  // so many in a row, each with a result of its own
  bool (*isWaived)(const Format& file, const Format& ecr) = nullptr;
  Misfit misfit = Misfit::Greater;
};

// What the numbers of its format mean.
struct FormatTable {
  // What the editor's page makes of them.
  struct Page {
    Caption heading{};                       // of the format numbers
    Caption furtherType{};                   // stands for each type without a name; empty: those are left out
    std::span<const int> numbers{};          // those that it lists, in its own order; empty: all
    std::size_t sets = std::dynamic_extent;  // so many of the sets of totals
  };

  Page page{};
  std::span<const FormatNumber> numbers;
  int amountDigits = 0;  // the format number that tells the most digits of an amount
  int (*decimals)(const Session& session, const Format& format) = nullptr;  // of its amounts; null: two
  bool lengthTells = false;  // no register has the database unless its descriptions have a length
  std::span<const TotalSet> totals;
  std::span<const Caption> counts;   // the last one is that of the records, or of their types
  std::span<const Caption> types{};  // names of the first types of record
  int mostTypes = 0;                 // 0: all records are of one type
  int ownRecords = 0;                // the last ones are the register's own, which are only read
  std::span<const Comparison> comparisons;
  void (*tellLimits)(Session& session, const Format& format) = nullptr;  // what others go by while it is open on files

  constexpr bool hasTypes() const { return mostTypes > 0; }
  constexpr int countWords() const { return static_cast<int>(counts.size()) + mostTypes; }
  constexpr int totalWords() const {
    int sum = 0;
    for (const TotalSet& set : totals)
      sum += set.words();
    return sum;
  }
};

struct Message {
  Caption text;
  platform::boxes::Icon icon = platform::boxes::Icon::Information;
  const char* title = "";
};

// Its editor.
struct Editing {
  // Where one is empty, the window does not have the control.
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
    Caption row;  // "%1" is its number in the workspace
    Caption sendHint{};
    Text newValues = Text{139};
    Text faults = Text{94};
    Text formatName = Text{167};
  };
  struct Messages {
    Message absent{{Text{711}}};  // on the register
    Message untold{{Text{711}}};  // it has the database, and refuses a question about it
    Message notFormatted{{Text{711}}};
    Message empty{{Text{711}}};
    Caption noFile;
    Message notRead;  // "%1" is the register's code
    Message notSent{{Text{1510}, "%1"}, platform::boxes::Icon::Critical};
    Message locked{{Text{761}}, platform::boxes::Icon::Exclamation};
    Caption unsaved{};            // whether the changes to record "%1" may be lost; empty: the usual question
    const char* inLog = nullptr;  // where the editor has other words than Names; "": it lists nothing
  };
  // What a report of an error calls the sending.
  struct Sending {
    const char* window;
    const char* handler;
    const char* inBox;
  };
  // Where it asks a register otherwise than a transfer does.
  struct Asking {
    bool takesUnnamed = false;  // opens on a register with formats even when its descriptions have no length
    bool takesOlder = false;    // and on one that refuses to tell the numbers beyond its information record
    bool needsName = false;     // but not on one that refuses the name of its format
    std::size_t sets = 0;       // so many of the sets of totals are asked for
  };

  Captions captions;
  Messages messages;
  Sending sending;
  Asking asking{};
  const char* help = "HelpREP.txt";  // the page about its editor
  bool trims = false;                // new values lose their padding
  std::span<const int> order{};      // the columns of its rows from top to bottom, where they do not simply ascend
  int (*reserved)(const Session& session) = nullptr;     // so many records at the end of each type are not offered
  bool (*isEmpty)(const RecordView& record) = nullptr;   // the register has records, yet none to edit
  bool (*isLocked)(const RecordView& record) = nullptr;  // nobody may change it
  QWidget* (*panel)(RecordWindow& editor) = nullptr;     // makes one, and gives the button that shows it
};

struct Database {
  Names names;
  Protocol protocol;
  File file;
  const ExchangeSet* penDrive;  // null: a pen drive does not have it
  FormatTable format;
  std::span<const Field> fields;
  std::span<const Field> state{};  // what the register itself keeps with a record: a second one behind it in the file
  Editing editing;

  constexpr int headerLength() const { return file.headerRecords * file.recordLength; }
  constexpr int preambleLength() const { return headerLength() + (format.totals.empty() ? 0 : file.recordLength); }
  constexpr qsizetype positionOf(int index) const {  // records count from 1
    return preambleLength() + qsizetype{index - 1} * file.recordLength * (state.empty() ? 1 : 2);
  }
};

}  // namespace configurator
