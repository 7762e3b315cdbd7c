#pragma once

#include "configurator/databases/engine/format.h"

// How the workspace shows each database.
namespace configurator {

struct Column {
  enum class Shown {
    Words,
    Figure,        // as it is stored, to the right
    Number,        // its value alone
    NumberInFile,  // a figure on a pen drive
    Centred,       // a number
  };
  Caption heading;
  int twips;  // at least
  Shown shown = Shown::Figure;
  const char* absent = "";  // where the register does not have the field

  bool showsValue(const Session& session) const;
};

// A row as the rules about the register's own records see it.
struct TabRow {
  RecordView record;
  int number;  // in the grid

  bool endsItsType() const;
};

// A line of a pen drive's file that the program has touched.
struct WrittenLine {
  int fields = 0;                // at least
  std::span<const int> zeros{};  // these, from 0, are never empty
};

struct Tab {
  enum class Grey { No, Readable, Blank };

  const Database& database;
  Text title;
  std::span<const Column> columns{};  // from the description on
  bool freezesDescription = false;
  WrittenLine line{};
  bool showsAllFields = false;      // also those that the format switches off
  bool needsStructure = true;       // on a pen drive; else the records alone will do
  bool needsRecords = false;        // without any it is shown like a database that is not there
  const char* loadInBox = nullptr;  // where the box about an error does not call the reader by its name
  int (*rows)(const Session& session, const Format& format) = nullptr;  // where not all of the user's records have one
  Grey (*grey)(const TabRow& row) = nullptr;
  bool (*refuses)(const TabRow& row) = nullptr;         // to open it; null: as the database's editor has it
  bool (*isSavedBy)(const Session& session) = nullptr;  // null: for every model

  const Column& columnOf(const Field& field) const;
};

std::span<const Tab> workspaceTabs();  // every model has all of them

}  // namespace configurator
