#pragma once

#include <QString>
#include <vector>

namespace platform {

// A table of texts as a grid sees it. Whoever keeps many rows in another form makes a text only when it is asked for.
class Cells {
 public:
  virtual ~Cells() = default;
  virtual int rows() const = 0;
  virtual int columns() const = 0;
  virtual QString cell(int row, int column) const = 0;
};

// A table of texts, 50,000 rows and more, that readers, writers and imports work on without any window.
class CellStore final : public Cells {
 public:
  CellStore() = default;
  CellStore(int rows, int columns) { resize(rows, columns); }

  int rows() const override { return rows_; }
  int columns() const override { return columns_; }
  QString cell(int row, int column) const override { return text(row, column); }
  void resize(int rows, int columns);  // keeps the cells that stay

  const QString& text(int row, int column) const { return cells_[index(row, column)]; }  // OutOfRange outside
  void setText(int row, int column, QString text);

 private:
  std::size_t index(int row, int column) const;

  int rows_ = 0;
  int columns_ = 0;
  std::vector<QString> cells_;
};

}  // namespace platform
