#pragma once

#include <span>

#include "configurator/databases/barcodes/plulist.h"
#include "platform/grid.h"

namespace configurator {

// Shows a list of bar-code PLUs. Texts are made only for the rows that can be seen.
class PluGrid : public platform::Grid {
  Q_OBJECT

 public:
  static constexpr int NumberColumn = 0;
  static constexpr int MarkColumn = 1;
  static constexpr int CodeColumn = 2;
  static constexpr int TypeColumn = 3;
  static constexpr int DescriptionColumn = 4;  // the other fields follow

  struct Column {
    Text heading;
    int twips;
    const char* suffix = "";  // follows the heading's words
  };
  static std::span<const Column> columnsForLongList();

  PluGrid(const Texts& texts, const PluList& list);

  void setColumns(std::span<const Column> columns);
  virtual QString text(int row, int column) const;  // row 1 is the first PLU
  // Returns the first row, beginning with `firstRow`, whose code contains codePart. 0: there is no such row.
  virtual int findRow(const QString& codePart, int firstRow) const;

 protected:
  const PluList& list() const { return list_; }

 private:
  class CellsWithHeading : public platform::Cells {
   public:
    explicit CellsWithHeading(const PluGrid& grid) : grid_(grid) {}
    int rowCountWithHeading() const override { return grid_.list_.count() + 1; }
    int columnCount() const override { return static_cast<int>(grid_.headings_.size()); }
    QString cell(int row, int column) const override {
      return row == 0 ? grid_.headings_[column] : grid_.text(row, column);
    }

   private:
    const PluGrid& grid_;
  };

  const Texts& texts_;
  const PluList& list_;
  QStringList headings_;
  CellsWithHeading cells_{*this};
};

}  // namespace configurator
