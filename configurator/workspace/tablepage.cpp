#include "configurator/workspace/tablepage.h"

#include "configurator/databases/editor/recordwindow.h"
#include "configurator/workspace/messages.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto rowIsReserved = Text{761};
constexpr auto changesOnlyOnRegister = Text{2160};

const QColor reservedColour(0xdd, 0xe0, 0xe5);

// Lets the record editor change a row of the table. The editor reads the database's format from a file. If a pen drive
// may lack this file (Tab::needsFormatFile is false), the editor gets the table's format instead.
class TableRowSource : public CellsSource {
 public:
  TableRowSource(Table& table, int row) : CellsSource({&table.cells, row}), table_(table) {}

  FormatOrRefusal open(Session& session, const Database& database) override {
    return table_.tab.needsFormatFile ? CellsSource::open(session, database) : table_.format();
  }

 private:
  const Table& table_;
};

}  // namespace

TablePage::TablePage(Session& session, const Tab& tab)
    : Page(session, tab.database, new platform::Grid, Field::FirstColumn), table(session, tab) {
  connect(grid, &platform::Grid::cellTyped, this, &TablePage::openEditor);
  updateControls();
}

bool TablePage::readFiles() {
  const int oldCount = table.recordCount();
  // A configuration may lack this database: the page then stays empty, and this is no error. But if the table already
  // has rows, the database has disappeared since they were read, and table.readFromFile() below reports an error.
  if (!table.isPresent() && oldCount == 0) {
    updateControls();
    return true;
  }
  const bool isRead =
      attempt(session_, workspaceErrorContext(database.reportTexts.routines.load, table.tab.loadRoutine),
              [this] { table.readFromFile(); });
  if (isRead || table.recordCount() != oldCount)
    refreshGrid();
  return isRead;
}

bool TablePage::writeFiles() {
  const bool isWritten = attempt(session_, workspaceErrorContext(database.reportTexts.routines.save),
                                 [this] { table.saveChangesToFile(); });
  if (isWritten)
    refreshGrid();
  return isWritten;
}

void TablePage::openEditor(int row, int fieldColumn) {
  if (!table.modelAllowsSaving())
    return boxes::warning(session_.texts[changesOnlyOnRegister]);
  if (table.isLocked(row))
    return boxes::warning(session_.texts[rowIsReserved]);
  RecordWindow editor(session_, database, window(), std::make_unique<TableRowSource>(table, row));
  connect(&editor, &RecordWindow::recordWrittenToTable, this, [this, row] {
    table.isSaved = false;
    colourRow(row);
    fitColumns();
    updateControls();
  });
  editor.setInitialColumn(fieldColumn);
  editor.moveRelativeTo(*window(), 10, 10);
  editor.showModal();
}

void TablePage::setUpGrid() {
  grid->setStore(&maskedTable_);
  grid->setFrozenColumns(Field::FirstColumn + (table.tab.freezesDescription ? 1 : 0));
  grid->setFirstReachableColumn(Field::FirstColumn);
  grid->alignColumnRight(0);
  for (int index = Field::FirstColumn; const Column& column : table.tab.columns) {
    if (column.style == Column::Style::Centred)
      grid->setColumnAlignment(index, Qt::AlignCenter);
    else if (column.style != Column::Style::PlainText)
      grid->alignColumnRight(index);
    ++index;
  }
}

// Shows the new content of the table. The first rows that the grid gets make the first one current.
void TablePage::refreshGrid() {
  const bool wasEmpty = grid->model()->rowCount() == 0;
  grid->clearColours();
  if (grid->model()->columnCount() == 0)
    setUpGrid();
  grid->refresh();
  fitColumns();
  for (int row = 1; row <= table.recordCount(); ++row)
    colourRow(row);
  if (wasEmpty)
    grid->setCurrentCell(1, Field::FirstColumn);
  updateControls();
}

// Makes each column as wide as its texts need in the user's language, but not narrower than its minimum width.
void TablePage::fitColumns() {
  constexpr int numberTwips = 500, markTwips = 700;
  grid->resizeColumnsToContents();
  int column = 0;
  const auto widenNext = [&](int twips) {
    grid->setColumnWidth(column, std::max(platform::twipsToPixels(twips), grid->columnWidth(column)));
    ++column;
  };
  widenNext(numberTwips);
  widenNext(markTwips);
  for (const Column& each : table.tab.columns)
    widenNext(each.twips);
}

void TablePage::colourRow(int row) {
  if (table.rowStyle(row) != Tab::RowStyle::Normal)
    grid->setRowColour(row, reservedColour);
  else if (table.isChanged(row))
    colourRowAsChanged(row);
}

void TablePage::updateControls() {
  updateState(table.isUsable());
  restoreButton->setEnabled(restoreButton->isEnabled() && table.modelAllowsSaving());
}

}  // namespace configurator
