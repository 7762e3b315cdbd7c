#pragma once

#include <set>

#include "configurator/databases/descriptions/keys.h"
#include "platform/cells.h"

namespace configurator {

// The indirect-access keys of the open configuration or pen drive as a table of texts. Row 0 has the headings. Each
// other row is a key: its number, a mark that AccessKeyWindow sets when the user edits the key, and its fields.
class KeyStore {
 public:
  explicit KeyStore(Session& session);

  platform::CellStore cells;
  bool isSaved() const;  // false: the cells have changes that are not in the file yet
  bool keyFileExists() const;

  // If readFile() or writeFile() fails, it throws RunTimeError and leaves the cells unchanged.
  void readFile(const Format& format);
  void writeFile();

  int count() const { return cells.rowCountWithHeading() - 1; }
  int maxTextLength() const { return maxKeyTextLength(accessKeys, format_); }
  const QString& text(int keyNumber, keyField::Index field) const;
  int number(int keyNumber, keyField::Index field) const;
  void setText(int keyNumber, keyField::Index field, const QString& text);
  void clearFields(int keyNumber);  // in a data file, also clears the fields that have no column

  static int columnTwips(int column);

 private:
  QString path() const;
  bool isChanged(int keyNumber) const;
  QStringList textsToSave(int keyNumber) const;
  void writeChangesToDataFile() const;
  void writeChangesToPenDrive() const;

  Session& session_;
  Format format_;
  std::vector<QStringList> storedTexts_;  // the texts of all fields of each key, as they are in the file
  std::set<int> clearedKeys_;             // keys that were cleared since the file was read or written
};

}  // namespace configurator
