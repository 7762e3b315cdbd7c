#pragma once

#include <QHBoxLayout>
#include <QLabel>
#include <QToolButton>

#include "configurator/databases/parameters/rowspage.h"
#include "platform/grid.h"

namespace configurator {

// Shows the rows in a grid. After a click on one of a row's cells, the user is asked for the new values of the row.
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
    int cellIndex;  // the cell that the user is asked for first after a click into this column
  };
  using RowPrompt = bool (*)(const Session& session, int row, int firstCell, Cells& cells);

  GridPage(const Session& session, TableRows& rows, RowPrompt promptForRow, std::vector<Column> columns);
  virtual Cells gridTexts(const Cells& row) const { return row; }
  virtual bool opensRow(int clickedColumn) const { return clickedColumn != 0; }

  QHBoxLayout* const layout_;

 private:
  void editRow(int rowNumber, int clickedColumn);

  const RowPrompt promptForRow_;
  const std::vector<Column> columns_;
};

class TableNamesPage : public GridPage {
  Q_OBJECT

 public:
  TableNamesPage(const Session& session, TableRows& rows);
};

// Shows the modifiers, each with the number of its merchandise group. In a configuration or on a pen drive, the page
// also shows the name of the group, and two buttons scroll the workspace's table of merchandise groups to its beginning
// or its end.
class ModifiersPage : public GridPage {
  Q_OBJECT

 public:
  ModifiersPage(const Session& session, TableRows& rows, const platform::CellStore* groups);

  QToolButton* lastGroupsButton = nullptr;
  QToolButton* firstGroupsButton = nullptr;

 Q_SIGNALS:
  void groupScrollRequested(int topRow);

 private:
  static std::vector<Column> columnsFor(const Session& session);
  Cells gridTexts(const Cells& row) const override;
  void buildGroupScrollArrows();
  int groupCount() const { return groups_ == nullptr ? 0 : groups_->rowCountWithHeading() - 1; }

  const platform::CellStore* const groups_;
};

}  // namespace configurator
