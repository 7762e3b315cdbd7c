#pragma once

#include <limits>
#include <span>

#include "configurator/databases/engine/caption.h"

// All that concerns one field of a database's records.
namespace configurator {

class Input;
class Session;
struct Check;
struct RecordView;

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
  int mostInFile = std::numeric_limits<int>::max();  // what a file tells beyond that is no width
  bool inFileOnly = false;                           // a linked register has the field whatever it tells
};

constexpr Kept whateverItTells(int number) {
  return {.number = number, .from = std::numeric_limits<int>::min()};
}

constexpr Kept inFile(int number) {
  return {.number = number, .inFileOnly = true};
}

// Whether the linked register wants a text in capitals; null: it gets the text as it is.
struct Capitals {
  bool (*fromEditor)(const Session& session) = nullptr;
  bool (*fromFile)(const Session& session) = nullptr;
};

// For a value that a file does not hold as the register tells it without its filling.
struct Coding {
  QString (*stored)(const QString& answered) = nullptr;
  QString (*loaded)(const QString& stored) = nullptr;
  bool keepsFilling = false;
};

struct Flag {
  Caption caption;
  bool linked = false;  // follows other fields and is not the user's
};

// What the editor does with the box for a new value.
enum class Offer { Open, Grey, GreyWithCaption, None };

// What a field holds. Those that several databases have are in descriptions/contents.h.
struct Content {
  void (*check)(Check& check) = nullptr;                // gives a new value its fault, or puts it in order
  const char* blank = "";                               // what one blank leaves in a row of the workspace
  int (*length)(const RecordView& record) = nullptr;    // of what can be typed; 0: any
  int (*highest)(const RecordView& record) = nullptr;   // number that it takes; 0: not known
  int (*decimals)(const RecordView& record) = nullptr;  // of an amount that may have fewer on some registers
  Caption hint{};                                       // "%1" is the length or the highest number
  Capitals capitals{};
  Coding coding{};
  bool secret = false;
  bool isText = false;                                     // the blanks before it are its own, even before digits
  bool isCounted = false;                                  // by the register itself, while the shop sells
  Input* (*input)(const RecordView& record) = nullptr;     // null: it is typed into a box
  Offer (*offer)(const RecordView& record) = nullptr;      // where that goes by the record or by other databases
  Caption (*caption)(const RecordView& record) = nullptr;  // in place of the field's, unless it is empty
  int bits = 0;                   // a word of at most so many flags; the field's format number tells how many there are
  std::span<const Flag> flags{};  // the first ones

  // The same but for one thing, as a row of a table wants to say it.
  template <typename Member, typename Value>
  constexpr Content with(Member Content::*member, Value&& value) const {
    Content content = *this;
    content.*member = value;
    return content;
  }
  constexpr Content clearedTo(const char* text) const { return with(&Content::blank, text); }
  constexpr Content hinted(const Caption& words) const { return with(&Content::hint, words); }
  constexpr Content sentIn(const Capitals& letters) const { return with(&Content::capitals, letters); }
};

// How the editor shows a field.
enum class Row {
  Shown,
  Free,    // can be changed abroad even while the register may only be looked at
  Fixed,   // the register itself minds it; only a file's value is shown
  Hidden,  // has no row
};

// What a register gets of a field. An empty text leaves its value as it is.
enum class Sent {
  Always,
  UnlessZero,  // from a file a 0 goes as an empty text
  IfKept,      // from a file that does not keep it, an empty text
  FromFile,    // the editor leaves it out
  Never,
};

// The table has the fields in the register's own order, in which they are answered and written, on the line as in its
// pen drive's files.
struct Field {
  static constexpr int FirstColumn = 2;  // of the description, in every database
  static constexpr int NoColumn = 0;     // it is only stored

  Caption caption;
  Place place;  // in the record of the file
  int column;   // of the workspace's grid; the editor has its rows in the same order
  Kept kept{};
  Content content{};
  int partner = 0;  // the field that its content looks at too, so many lines further on
  Row row = Row::Shown;
  Sent sent = Sent::Always;

  constexpr bool hasColumn() const { return column != NoColumn; }
  constexpr bool isFlags() const { return content.bits > 0; }
};

constexpr Field onlyStored(Place place, Sent sent) {
  return {.caption = {}, .place = place, .column = Field::NoColumn, .row = Row::Hidden, .sent = sent};
}

// Whether the fields follow each other in the record without a gap or an overlap, and leave its last byte free.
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
  return end < recordLength;
}

}  // namespace configurator
