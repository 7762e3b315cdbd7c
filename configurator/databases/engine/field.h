#pragma once

#include <limits>
#include <span>

#include "configurator/databases/engine/caption.h"

// Everything that a database's description says about one field.
namespace configurator {

class Input;
class Session;
struct Check;
struct RecordContext;

struct Location {
  enum class File { Data, Side };
  int offset;
  int width;
  File file = File::Data;
};

// The format of a database has a list of format numbers, such as the length of the description. A register or a file
// has the field if the number at `positionInFormat` in this list is at least minValue.
struct Availability {
  int positionInFormat = 0;  // counts from 1; 0: the field is always available
  int minValue = 1;
  int maxValueInFile = std::numeric_limits<int>::max();  // a file in which the size is higher does not have the field
  bool isOnEveryRegister = false;                        // every register has the field; only files need the condition
};

constexpr Availability alwaysAvailable(int positionInFormat) {
  return {.positionInFormat = positionInFormat, .minValue = std::numeric_limits<int>::min()};
}

constexpr Availability alwaysOnRegister(int positionInFormat) {
  return {.positionInFormat = positionInFormat, .isOnEveryRegister = true};
}

// Whether a text is changed to capitals before it is sent to the register. This is decided separately for texts that
// the user typed in an editor and for texts from a file. Null: the text is sent as it is.
struct Capitals {
  bool (*fromEditor)(const Session& session) = nullptr;
  bool (*fromFile)(const Session& session) = nullptr;
};

// How a value from the register is converted for the data file (encode), and back when it is read from the file
// (decode). Null: the value is not converted and only loses its padding.
struct Coding {
  QString (*encode)(const QString& answered) = nullptr;
  QString (*decode)(const QString& stored) = nullptr;
  bool keepsPadding = false;  // true: a value that is read from the register keeps its padding
};

struct Flag {
  Caption caption;
  bool isReadOnly = false;  // depends on other fields, so the user cannot change it
};

// How the editor shows the input for a new value. DisabledWithCaption: the caption beside the input is grey as well.
enum class InputState { Enabled, Disabled, DisabledWithCaption, Hidden };

// What a field holds, and which new values are allowed. Contents that several databases share are in
// descriptions/contents.h.
struct Content {
  void (*check)(Check& check) = nullptr;                    // refuses an invalid new value; may rewrite a valid one
  const char* clearedText = "";                             // stored in a file for a value that the user has cleared
  int (*maxLength)(const RecordContext& record) = nullptr;  // most characters of a new value; 0: no limit
  int (*maxNumber)(const RecordContext& record) = nullptr;  // highest number allowed; 0: not known
  int (*decimals)(const RecordContext& record) = nullptr;   // decimals that the register keeps of an amount
  Caption hint{};                                           // "%1" is the length or the highest number
  Capitals capitals{};
  Coding coding{};
  bool isSecret = false;
  bool isText = false;                                         // leading blanks belong to the value, even before digits
  bool changesWithSales = false;                               // the register changes the value while the shop sells
  Input* (*makeInput)(const RecordContext& record) = nullptr;  // null: a box to type into
  InputState (*inputState)(const RecordContext& record) = nullptr;  // may disable or hide the input
  Caption (*caption)(const RecordContext& record) =
      nullptr;           // replaces the field's caption, unless the result is empty
  int maxFlagCount = 0;  // most flags that the value can have; the format number tells how many the register uses
  std::span<const Flag> flags{};  // captions of the first flags

  template <typename Member, typename Value>
  constexpr Content with(Member Content::*member, Value&& value) const {
    Content content = *this;
    content.*member = value;
    return content;
  }
  constexpr Content withClearedText(const char* text) const { return with(&Content::clearedText, text); }
  constexpr Content withHint(const Caption& text) const { return with(&Content::hint, text); }
  constexpr Content withCapitalsIf(const Capitals& conditions) const { return with(&Content::capitals, conditions); }
};

// How the editor shows a field.
enum class Row {
  Visible,
  EditableInViewOnly,  // can be changed on a view-only register too, unless the program's language is Italian
  ReadOnly,            // cannot be changed; the value is shown for files, but not for a register
  Hidden,
};

// In which cases the value of a field is sent to the register. If an empty text is sent, the register keeps its value.
enum class Sent {
  Always,
  UnlessZero,   // in an upload, 0 counts as an empty value
  IfAvailable,  // an upload sends an empty text if the file does not have the field
  FromFile,     // an upload sends the value, the editor does not
  Never,
};

// A field of a database. Database::fields lists the fields in the register's own order, which its commands, its answers
// and the files on a pen drive use.
struct Field {
  static constexpr int FirstColumn = 2;  // the first field's column, usually that of the description
  static constexpr int NoColumn = 0;     // the workspace does not show the field

  Caption caption;
  Location location;  // in the record of the data file, or of the side file with further fields
  int column;  // in the workspace; the editor's rows have the same order, unless EditorDescription::rowOrder changes it
  Availability availability{};
  Content content{};
  int partnerOffset = 0;  // distance in the table to another field that is checked together with this one; 0: none
  Row editorRow = Row::Visible;
  Sent sent = Sent::Always;

  constexpr bool hasColumn() const { return column != NoColumn; }
  constexpr bool hasFlags() const { return content.maxFlagCount > 0; }
};

constexpr Field hiddenField(Location location, Sent sent) {
  return {.caption = {}, .location = location, .column = Field::NoColumn, .editorRow = Row::Hidden, .sent = sent};
}

// Whether the fields follow one another from the start of the record, without a gap or an overlap, and leave at least
// its last byte free. That byte marks records that the register refused to report during a download.
constexpr bool fieldsFillRecord(std::span<const Field> fields, int recordLength) {
  const auto isInDataFile = [](const Field& field) { return field.location.file == Location::File::Data; };
  int end = 0;
  for (auto remaining = std::ranges::count_if(fields, isInDataFile); remaining > 0; --remaining) {
    const auto next = std::ranges::find_if(
        fields, [&](const Field& field) { return isInDataFile(field) && field.location.offset == end; });
    if (next == fields.end())
      return false;
    end += next->location.width;
  }
  return end < recordLength;
}

}  // namespace configurator
