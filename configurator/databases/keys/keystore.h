#pragma once

#include <set>

#include "configurator/databases/descriptions/keys.h"
#include "platform/cells.h"

namespace configurator {

// The indirect-access keys of the open configuration or pen drive as a table of texts. Row 0 has the headings. Each
// other row is a key: its number, the mark of a changed row, and its fields.
class KeyStore {
 public:
  explicit KeyStore(Session& session);

  platform::CellStore cells;
  bool isSaved() const;  // false: the cells have changes that are not in the file yet
  bool hasFile() const;

  // read() and write() throw RunTimeError if they fail, and leave the cells unchanged.
  void read(const Format& format);
  void write();

  int count() const { return cells.rows() - 1; }
  int maxTextLength() const { return maxKeyTextLength(accessKeys, format_); }
  const QString& text(int key, keyField::Place field) const;
  int number(int key, keyField::Place field) const;  // 0 if the cell has no number
  void setText(int key, keyField::Place field, const QString& text);
  void reset(int key);  // also clears the fields that have no column

  static int columnTwips(int column);

 private:
  QString path() const;
  bool isChanged(int key) const;
  QStringList textsOf(int key) const;
  void writeDataFile() const;
  void writePenDriveFile() const;

  Session& session_;
  Format format_;
  std::vector<QStringList> stored_;  // all fields of each key
  std::set<int> resetKeys_;          // write() clears the fields of these keys that have no column
};

}  // namespace configurator
