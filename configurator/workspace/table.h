#pragma once

#include "configurator/databases/engine/format.h"
#include "configurator/workspace/storage.h"
#include "platform/cells.h"

namespace configurator {

// A database of the open configuration as a table of texts, on which editors and imports work. Row 0 has the headings,
// the others a record each: its number, the mark of a changed row, and its fields in their columns.
class Table {
 public:
  Table(Session& session, const Database& described) : database(described), session_(session) {}

  const Database& database;
  platform::CellStore cells;
  bool DbSalvato = true;  // false: the cells hold what is not in the configuration yet

  bool isPresent() const;  // in the configuration

  // What fails throws RunTimeError and leaves the table as it was.
  void read();
  void write();  // the rows that are marked as changed; fields that nobody changed keep their bytes

  int records() const { return static_cast<int>(addresses_.size()); }
  bool isChanged(int row) const;
  bool isLocked(int row) const;

 private:
  void putRow(Storage& storage, int row) const;
  void take(const Storage& storage, const Format& format);

  Session& session_;
  Format format_;
  std::vector<Address> addresses_;  // of the records, on the register
};

}  // namespace configurator
