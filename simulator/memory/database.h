#pragma once

#include <QStringList>
#include <map>
#include <vector>

#include "simulator/factory/layouts.h"
#include "simulator/memory/result.h"

namespace simulator {

// One of the register's databases, such as the departments or the means of payment. A record is found by its type and
// its number or, if layout().hasCodes is set, by its type and its code. A type is a kind of record, such as cash among
// the means of payment.
class Database {
 public:
  explicit Database(Layout layout);

  const Layout& layout() const { return layout_; }
  const QString& formatName() const { return formatName_; }
  // The format of a database is a list of numbers, such as the length of a description. `position` is counted from 1.
  int formatNumberAt(int position) const;
  void setFormatNumberAt(int position, int value);
  const std::vector<int>& lengthsOfTotals(std::size_t set) const { return lengthsOfTotals_.at(set); }
  std::vector<int> reportedRecordCounts() const;
  std::vector<int> informationRecord() const;
  // Only for a database that finds its records by a code:
  int capacityInBytes() const;
  int usedBytes() const;

  int recordCount(int type) const;
  QStringList codes(int type) const;
  QStringList* find(int type, const QString& key);  // null when there is no such record
  // Gives the type and the code of the next record, for reading all records of a database whose records have codes.
  // This is the record after the one that find() found last, or the first record if find() found nothing. Returns false
  // if there are no more records.
  bool nextKey(int& nextType, QString& nextCode);

  // update(), insert() and remove() return a result code. An empty text leaves its field as it is; a text of spaces
  // clears the field. If any text is refused, nothing is stored. A record that is found by its number cannot be
  // deleted: remove() and clear() only empty it.
  Result update(int type, const QString& key, const QStringList& texts);
  Result insert(int type, const QString& code, const QStringList& texts);
  Result remove(int type, const QString& key);
  void clear();
  void resize(int type, int count);

  // The sizes that can be chosen when this database is formatted: how many records it has, and other sizes such as the
  // length of a name. reformat() applies the chosen sizes and clears the database.
  std::vector<FormatNumber> choosableSizes() const;
  Result chooseSize(int sizeNumber, int value);  // sizes are counted from 1
  void reformat();

  // Changes the format of the bar-code PLUs: which fields they have, and how long the fields are. The format comes in
  // parts 1 to 3, which take effect only with part 4.
  Result setFormatPart(int part, const QStringList& texts);

  QStringList dump() const;

 private:
  using Key = std::pair<int, QString>;

  std::size_t typeIndex(int type) const;
  bool usesField(const Field& field) const;
  bool accepts(const Field& field, const QString& text) const;
  Result updateRecord(QStringList& record, QStringList texts) const;
  QStringList blankRecord() const;

  Layout layout_;
  QString formatName_;
  std::vector<std::vector<int>> lengthsOfTotals_;
  std::vector<std::vector<QStringList>> numberedRecords_;
  std::map<Key, QStringList> recordsByCode_;
  Key lastKey_;  // of the record that was found last
  std::map<int, int> chosenSizes_;
  std::map<int, QStringList> pendingFormat_;  // the parts of a format that has not taken effect yet
};

}  // namespace simulator
