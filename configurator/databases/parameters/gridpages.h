#pragma once

#include <QHBoxLayout>
#include <QLabel>
#include <QToolButton>

#include "configurator/databases/parameters/rowspage.h"
#include "platform/grid.h"

namespace configurator {

// Shows the rows in a grid. A click on a row asks the user for the new values of its cells.
class GridPage : public RowsPage {
  Q_OBJECT

 public:
  platform::CellStore cells;  // the row's number, then its cells
  platform::Grid* const grid;

  void showRows() override;

 protected:
  struct Column {
    Text heading;
    int twips;
    int cell;  // the cell that the user is asked for first after a click into this column
  };
  using RowPrompt = void (*)(const Session& session, int row, int clickedCell, Cells& cells);

  GridPage(const Session& session, TableRows& rows, RowPrompt promptForRow, std::vector<Column> columns);
  virtual Cells shownCells(const Cells& row) const { return row; }
  virtual bool opensRow(int clickedColumn) const { return clickedColumn != 0; }

  QHBoxLayout* const sideBySide_;

 private:
  void edit(int row, int column);

  const RowPrompt promptForRow_;
  const std::vector<Column> columns_;
};

class TableNamesPage : public GridPage {
  Q_OBJECT

 public:
  TableNamesPage(const Session& session, TableRows& rows);
};

// Shows the variants. While the user works on files, the page also shows the names of the merchandise groups, and has
// buttons that scroll the groups in the workspace.
class VariantsPage : public GridPage {
  Q_OBJECT

 public:
  VariantsPage(const Session& session, TableRows& rows, const platform::CellStore* groups);

  QToolButton* toLastGroups = nullptr;
  QToolButton* toFirstGroups = nullptr;

 Q_SIGNALS:
  void groupScrollRequested(int topRow);

 private:
  static std::vector<Column> columnsForWorkplace(const Session& session);
  Cells shownCells(const Cells& row) const override;
  void buildArrows();
  int groupCount() const { return groups_ == nullptr ? 0 : groups_->rows() - 1; }

  const platform::CellStore* const groups_;
};

}  // namespace configurator
