#include "platform/cells.h"

#include "platform/errors.h"

namespace platform {

void CellStore::resize(int rows, int columns) {
  if (rows < 0 || columns < 0)
    throw RunTimeError(ErrorNumber::OutOfRange);
  if (columns != columns_) {
    std::vector<QString> cells(std::size_t(rows) * columns);
    for (int row = 0; row < std::min(rows, rows_); ++row) {
      for (int column = 0; column < std::min(columns, columns_); ++column)
        cells[std::size_t(row) * columns + column] = std::move(cells_[index(row, column)]);
    }
    cells_ = std::move(cells);
  } else {
    cells_.resize(std::size_t(rows) * columns);
  }
  rows_ = rows;
  columns_ = columns;
}

void CellStore::setText(int row, int column, QString text) {
  cells_[index(row, column)] = std::move(text);
}

std::size_t CellStore::index(int row, int column) const {
  if (row < 0 || row >= rows_ || column < 0 || column >= columns_)
    throw RunTimeError(ErrorNumber::OutOfRange);
  return std::size_t(row) * columns_ + column;
}

}  // namespace platform
