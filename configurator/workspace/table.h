#pragma once

#include "configurator/workspace/storage.h"
#include "configurator/workspace/tabs.h"
#include "platform/cells.h"

namespace configurator {

// A database of the open configuration as a table of texts, on which editors and imports work. Row 0 has the headings,
// the others a record each: its number, the mark of a changed row, and its fields in their columns.
class Table {
 public:
  Table(Session& session, const Tab& shown) : tab(shown), database(shown.database), session_(session) {}

  const Tab& tab;
  const Database& database;
  platform::CellStore cells;
  bool isSaved = true;  // false: the cells hold what is not in the configuration yet

  bool isPresent() const;  // in the configuration
  bool isShown() const;
  bool canBeSaved() const { return tab.isSavedBy == nullptr || tab.isSavedBy(session_); }

  // What fails throws RunTimeError and leaves the table as it was; an empty one first takes what a short file has.
  void read();
  void write();  // the rows that are marked as changed; fields that nobody changed keep their bytes

  const Format& format() const { return format_; }
  int records() const { return static_cast<int>(addresses_.size()); }
  bool isChanged(int row) const;
  bool isLocked(int row) const;
  Tab::Grey greyOf(int row) const;

 private:
  Format formatOf(const Storage& storage) const;
  std::vector<Address> rowsOf(const Format& format) const;
  bool shows(const Field& field) const;
  QString shownText(const Storage& storage, int row, const Field& field) const;
  bool differs(const Storage& storage, int row, const Field& field) const;
  void takeHeadings();
  void takeRow(const Storage& storage, int row);
  void putRow(Storage& storage, int row) const;
  TabRow viewOf(int row) const;

  Session& session_;
  Format format_;
  std::vector<Address> addresses_;  // of the records, on the register
  int counted_ = 0;                 // the records that a whole file has
};

// A table as the user may see it: without secret codes, and without what stands in the register's own rows.
class ShownTable : public platform::Cells {
 public:
  explicit ShownTable(const Table& table) : table_(table) {}

  int rows() const override { return table_.cells.rows(); }
  int columns() const override { return table_.cells.columns(); }
  QString cell(int row, int column) const override;

 private:
  const Table& table_;
};

}  // namespace configurator
