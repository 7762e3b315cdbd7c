#pragma once

#include "configurator/databases/parameters/parametertable.h"
#include "platform/recordfile.h"

namespace configurator {

// The file of a parameter table in the open configuration, kept in memory until it is saved. Rows count from 1.
// Failures throw RunTimeError.
class TableFile {
 public:
  TableFile(const Session& session, const ParameterTable& table);  // opens the file
  // Creates a file with a header and no rows.
  TableFile(const Session& session, const ParameterTable& table, const FileOrigin& origin);

  bool hasHeader() const { return file_.sizeInBytes() >= table_.header.length; }
  int rowCount() const;
  bool isComplete(int minRowCount) const;  // at least this many rows, and none that was cut off

  Cells read(int rowNumber) const;  // without padding
  void setRow(int rowNumber, const Cells& cells);
  void setChangedCells(int rowNumber, const Cells& cells);  // of a row that the file has
  // Adds an empty row that no register has reported. An upload sends of it only what the user types into it later.
  void addUnreportedRow(int rowNumber);
  bool isUnreported(int rowNumber) const;  // also true if the user has typed values into the row since
  // Whether a register has reported the row, or the user has typed values into it.
  bool hasValue(int rowNumber) const;
  void updateHeader(const QString& model, const QString& count = {});
  void save();

 private:
  void setHeaderText(int offset, int width, const QString& text);

  const ParameterTable& table_;
  platform::RecordFile file_;
};

}  // namespace configurator
