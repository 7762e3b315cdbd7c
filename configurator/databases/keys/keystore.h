#pragma once

#include <set>

#include "configurator/databases/descriptions/keys.h"
#include "platform/cells.h"

namespace configurator {

// The indirect-access keys of the open configuration as a table of texts. Row 0 has the headings, the others a key
// each: its number, the mark of a changed row, and its fields in their columns.
class KeyStore {
 public:
  explicit KeyStore(Session& session);

  platform::CellStore cells;
  bool isSaved() const;  // false: the cells hold what is not in the configuration yet
  bool isPresent() const;

  // What fails throws RunTimeError and leaves the cells as they were.
  void read(const Format& format);
  void write();

  int count() const { return cells.rows() - 1; }
  int textLength() const { return keyTextLength(accessKeys, format_); }
  const QString& text(int key, keyField::Place field) const;
  int number(int key, keyField::Place field) const;  // 0 when the cell has none
  void setText(int key, keyField::Place field, const QString& text);
  void reset(int key);  // also what the cells do not show

  static int twipsOf(int column);

 private:
  QString path() const;
  bool isChanged(int key) const;
  QStringList textsOf(int key) const;
  void writeDataFile() const;
  void writePenDriveFile() const;

  Session& session_;
  Format format_;
  std::vector<QStringList> stored_;  // all fields of each key
  std::set<int> resetKeys_;          // which lose also those that have no column
};

}  // namespace configurator
