#pragma once

#include "configurator/databases/parameters/parametertable.h"
#include "platform/recordfile.h"

namespace configurator {

// The file of a parameter table in the open configuration, held in memory until it is saved. Rows count from 1. What
// fails throws RunTimeError.
class TableFile {
 public:
  TableFile(const Session& session, const ParameterTable& table);                        // the one that is there
  TableFile(const Session& session, const ParameterTable& table, const Origin& origin);  // a new one, yet without rows

  bool hasHeader() const { return file_.size() >= table_.header.length; }
  int rows() const;
  bool holds(int least) const;  // so many rows, and no part of another

  Cells read(int row) const;  // without the blanks that fill them
  void write(int row, const Cells& cells);
  void change(int row, const Cells& cells);  // only the cells that differ, unless the row is new
  void markUntold(int row);
  bool isUntold(int row) const;  // the register refused to tell it
  void renewHeader(const QString& model, const QString& count = {});
  void save();

 private:
  void setHeaderText(int offset, int width, const QString& text);

  const ParameterTable& table_;
  platform::RecordFile file_;
};

}  // namespace configurator
