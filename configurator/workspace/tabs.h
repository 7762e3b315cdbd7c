#pragma once

#include "configurator/databases/engine/format.h"

// How the workspace shows each database.
namespace configurator {

struct Column {
  enum class Style {
    PlainText,
    StoredNumber,  // as it is stored, aligned to the right
    Number,        // the plain number: "0012,50" is shown as "12,5"
    NumberInFile,  // like Number in a data file, like StoredNumber on a pen drive
    Centred,       // like Number, but centred
  };
  Caption heading;
  int twips;  // the minimum width
  Style style = Style::StoredNumber;
  const char* absentText = "";  // shown if the register lacks the field

  bool showsUnpaddedNumber(const Session& session) const;
};

// A row of a workspace table with its record. Tab::rowStyle() and Tab::isRowLocked() get it to decide how the row looks
// and whether the user can edit it.
struct TabRow {
  RecordContext context;
  int number;  // row in the grid, from 1

  bool isLastOfType() const;
};

// The form of the lines that the program changes or adds in a file on a pen drive.
struct LineFormat {
  int minFieldCount = 0;              // shorter lines get empty fields at their end
  std::span<const int> zeroFields{};  // indices of fields that get "0" if they are empty
};

struct Tab {
  enum class RowStyle { Normal, Disabled, Blank };

  const Database& database;
  Text title;
  std::span<const Column> columns{};  // begin with the description
  bool freezesDescription = false;
  LineFormat lineFormat{};
  bool showsAllFields = false;        // also fields that the register lacks, according to the format
  bool needsFormatFile = true;        // false: on a pen drive, the file with the records is enough
  bool needsRecords = false;          // true: a database without records is shown as missing
  const char* loadRoutine = nullptr;  // not null: replaces the name of the reading routine in the error box
  // Returns how many records the tab lists. null: all except those that are reserved for the register.
  int (*rowCount)(const Session& session, const Format& format) = nullptr;
  RowStyle (*rowStyle)(const TabRow& row) = nullptr;
  bool (*isRowLocked)(const TabRow& row) = nullptr;         // null: the editor's own rule decides
  bool (*canBeSavedFor)(const Session& session) = nullptr;  // null: for every model
  // Copies new descriptions of records to the places that repeat them. An empty text stands for an unchanged one.
  void (*passOnDescriptions)(Session& session, const QStringList& newDescriptions) = nullptr;

  const Column& columnOf(const Field& field) const;
};

std::span<const Tab> workspaceTabs();  // the same for every model

}  // namespace configurator
