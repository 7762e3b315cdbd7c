#pragma once

#include <memory>
#include <vector>

#include "configurator/databases/parameters/parametertable.h"

namespace configurator {

struct TableRow {
  Cells cells;
  bool isKnown = false;  // read or edited; the others must not overwrite what a register holds

  bool operator==(const TableRow&) const = default;
};
using TableRows = std::vector<TableRow>;

// Where an editor finds the rows of a parameter table and puts them back: the register, the file of a configuration or
// the preset file of a pen drive. What fails throws RunTimeError; a register that is gone, NoAnswer.
class TableStore {
 public:
  virtual ~TableStore() = default;

  void load(TableRows& rows);  // all that an editor shows; after an error, those not yet read are unknown
  // 0, or the first refusal of the register, which is sent the other rows all the same.
  [[nodiscard]] virtual int save(const TableRows& rows) = 0;
  virtual int savedRows() const { return table_.shownOn(session_); }  // save() leaves out the others

 protected:
  TableStore(Session& session, const ParameterTable& table) : session_(session), table_(table) {}
  virtual void read(TableRows& rows) = 0;  // those that it has

  Session& session_;
  const ParameterTable& table_;
};

std::unique_ptr<TableStore> openTable(Session& session, const ParameterTable& table);  // where the session works

}  // namespace configurator
