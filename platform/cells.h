#pragma once

#include <QString>
#include <vector>

namespace platform {

// A table of texts, 50,000 rows and more, that readers, writers and imports work on without any window.
class CellStore {
 public:
  CellStore() = default;
  CellStore(int rows, int columns) { resize(rows, columns); }

  int rows() const { return rows_; }
  int columns() const { return columns_; }
  void resize(int rows, int columns);  // keeps the cells that stay
  void clear();                        // empties every cell

  const QString& text(int row, int column) const { return cells_[index(row, column)]; }  // OutOfRange outside
  void setText(int row, int column, QString text);

 private:
  std::size_t index(int row, int column) const;

  int rows_ = 0;
  int columns_ = 0;
  std::vector<QString> cells_;
};

}  // namespace platform
