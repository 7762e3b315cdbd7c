#pragma once

#include <QString>
#include <vector>

namespace platform {

// A table of texts, as Grid reads it. A derived class need not store the texts: it can make each one when the grid asks
// for it.
class Cells {
 public:
  virtual ~Cells() = default;
  virtual int rowCountWithHeading() const = 0;
  virtual int columnCount() const = 0;
  virtual QString cell(int row, int column) const = 0;
};

// A table that holds its texts itself. It may have 50,000 rows and more, and works without a window.
class CellStore final : public Cells {
 public:
  CellStore() = default;
  CellStore(int rowCount, int columnCount) { resize(rowCount, columnCount); }

  int rowCountWithHeading() const override { return rowCount_; }
  int columnCount() const override { return columnCount_; }
  QString cell(int row, int column) const override { return text(row, column); }
  void resize(int rowCount, int columnCount);  // keeps the texts of the remaining cells

  // Both functions throw OutOfRange if the table has no such cell.
  const QString& text(int row, int column) const { return cells_[index(row, column)]; }
  void setText(int row, int column, QString text);

 private:
  std::size_t index(int row, int column) const;

  int rowCount_ = 0;
  int columnCount_ = 0;
  std::vector<QString> cells_;
};

}  // namespace platform
