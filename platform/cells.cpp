#include "platform/cells.h"

#include "platform/errors.h"

namespace platform {

void CellStore::resize(int rowCount, int columnCount) {
  if (rowCount < 0 || columnCount < 0)
    throw RunTimeError(ErrorNumber::OutOfRange);
  if (columnCount != columnCount_) {
    std::vector<QString> cells(std::size_t(rowCount) * columnCount);
    for (int row = 0; row < std::min(rowCount, rowCount_); ++row) {
      for (int column = 0; column < std::min(columnCount, columnCount_); ++column)
        cells[std::size_t(row) * columnCount + column] = std::move(cells_[index(row, column)]);
    }
    cells_ = std::move(cells);
  } else {
    cells_.resize(std::size_t(rowCount) * columnCount);
  }
  rowCount_ = rowCount;
  columnCount_ = columnCount;
}

void CellStore::setText(int row, int column, QString text) {
  cells_[index(row, column)] = std::move(text);
}

std::size_t CellStore::index(int row, int column) const {
  if (row < 0 || row >= rowCount_ || column < 0 || column >= columnCount_)
    throw RunTimeError(ErrorNumber::OutOfRange);
  return std::size_t(row) * columnCount_ + column;
}

}  // namespace platform
