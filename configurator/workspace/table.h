#pragma once

#include "configurator/workspace/storage.h"
#include "configurator/workspace/tabs.h"
#include "platform/cells.h"

namespace configurator {

// A database of the open configuration as a table of texts, on which the editors work. Row 0 has the headings. Every
// other row has a record: its number, a mark that tells whether it was changed, and its fields.
class Table {
 public:
  Table(Session& session, const Tab& pageTab) : tab(pageTab), database(pageTab.database), session_(session) {}

  const Tab& tab;
  const Database& database;
  platform::CellStore cells;
  bool isSaved = true;  // false: the cells have changes that are not saved in the configuration

  bool isPresent() const;  // whether the configuration has the database
  bool isUsable() const;   // false also for an empty database if the tab needs records
  bool modelAllowsSaving() const { return tab.canBeSavedFor == nullptr || tab.canBeSavedFor(session_); }

  // readFromFile() and saveChangesToFile() throw RunTimeError if they fail, and leave the table as it was. There is one
  // exception: if the table is empty and the file has too few records, readFromFile() fills the table with these
  // records and then throws. readFromFile() may also update the numbers of records in session.limits.
  void readFromFile();
  void saveChangesToFile();  // saves the changed fields of the rows that are marked as changed

  const Format& format() const { return format_; }
  int recordCount() const { return static_cast<int>(addresses_.size()); }
  bool isChanged(int row) const;
  bool isLocked(int row) const;
  Tab::RowStyle rowStyle(int row) const;

 private:
  Format readFormat(const Storage& storage) const;
  std::vector<Address> rowAddresses(const Format& format) const;
  bool shows(const Field& field) const;
  QString displayText(const Storage& storage, int row, const Field& field) const;
  bool differsFromStorage(const Storage& storage, int row, const Field& field) const;
  void fillHeadings();
  void readRow(const Storage& storage, int row);
  void writeRow(Storage& storage, int row) const;
  TabRow makeTabRow(int row) const;

  Session& session_;
  Format format_;
  std::vector<Address> addresses_;  // type and number of each row's record on the register
  int expectedRecordCount_ = 0;     // a complete file has at least this many records
};

// A table as the user sees it. Secret codes appear as dots. Some records that are reserved for the register appear as
// empty rows.
class MaskedTable : public platform::Cells {
 public:
  explicit MaskedTable(const Table& table) : table_(table) {}

  int rowCountWithHeading() const override { return table_.cells.rowCountWithHeading(); }
  int columnCount() const override { return table_.cells.columnCount(); }
  QString cell(int row, int column) const override;

 private:
  const Table& table_;
};

}  // namespace configurator
