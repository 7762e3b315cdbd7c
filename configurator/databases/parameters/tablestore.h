#pragma once

#include <memory>
#include <vector>

#include "configurator/databases/parameters/parametertable.h"

namespace configurator {

struct TableRow {
  Cells cells;
  bool hasValue = false;  // the row was read or edited; unknown rows are not sent to a register

  bool operator==(const TableRow&) const = default;
};
using TableRows = std::vector<TableRow>;

// Reads and saves the rows of a parameter table for an editor: on the register, in the file of a configuration or in a
// pen drive's file of settings. Throws ParameterLinkError if the register does not answer while rows are read or sent,
// and RunTimeError if a file cannot be read or saved.
class TableStore {
 public:
  virtual ~TableStore() = default;

  void load(TableRows& rows);  // reads all rows that an editor shows; if it throws, the rest stays unknown
  // Returns 0 or a result code. If the register refuses a row, the other rows are sent nevertheless. If
  // Link::checkBeforeSending() fails, its code is returned and nothing is sent.
  [[nodiscard]] virtual ResultCode save(const TableRows& rows) = 0;
  virtual int writableRowCount() const { return table_.shownRowCount(session_); }  // save() leaves out further rows

 protected:
  TableStore(Session& session, const ParameterTable& table) : session_(session), table_(table) {}
  virtual void readExistingRows(TableRows& rows) = 0;

  Session& session_;
  const ParameterTable& table_;
};

// Opens the table on the register, in the configuration or on the pen drive, depending on which of them the session
// works on.
std::unique_ptr<TableStore> openTableStore(Session& session, const ParameterTable& table);

}  // namespace configurator
