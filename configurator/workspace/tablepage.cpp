#include "configurator/workspace/tablepage.h"

#include "configurator/databases/editor/recordwindow.h"
#include "configurator/workspace/messages.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto rowIsReserved = Text{761};

const QColor reservedColour(0xdd, 0xe0, 0xe5);

// Lets the record editor change a row of the table. The editor needs the format of the database, that is, its sizes and
// fields. It usually reads the format from a file. A pen drive may lack this file for some databases
// (Tab::needsStructure is false). For these databases, the editor gets the format that the table has.
class TableRowSource : public CellsSource {
 public:
  TableRowSource(Table& table, int row) : CellsSource({&table.cells, row}), table_(table) {}

  FormatOrRefusal open(Session& session, const Database& database) override {
    return table_.tab.needsStructure ? CellsSource::open(session, database) : table_.format();
  }

 private:
  const Table& table_;
};

}  // namespace

TablePage::TablePage(Session& session, const Tab& tab)
    : Page(session, tab.database, new platform::Grid), table(session, tab) {
  updateControls();
}

bool TablePage::readFiles() {
  const int before = table.records();
  // A configuration need not have this database: the page is empty then. But if the table has rows from an earlier
  // reading, the database has disappeared since, and table.readFromFile() below reports an error.
  if (!table.isPresent() && before == 0) {
    updateControls();
    return true;
  }
  const bool done = attempt(session_, workspaceErrorContext(database.names.routines.load, table.tab.loadInBox),
                            [this] { table.readFromFile(); });
  if (done || table.records() != before)
    refreshGrid();
  return done;
}

bool TablePage::writeFiles() {
  const bool done =
      attempt(session_, workspaceErrorContext(database.names.routines.save), [this] { table.saveChangesToFile(); });
  if (done)
    refreshGrid();
  return done;
}

void TablePage::openEditor(int row) {
  if (table.isLocked(row))
    return boxes::exclamation(session_.texts[rowIsReserved]);
  RecordWindow editor(session_, database, window(), std::make_unique<TableRowSource>(table, row));
  connect(&editor, &RecordWindow::recordWrittenToTable, this, [this, row] {
    table.isSaved = false;
    colour(row);
    fitColumns();
    updateControls();
  });
  editor.placeFromTopLeftOf(*window(), 10, 10);
  editor.showModal();
}

void TablePage::setUpGrid() {
  records->setStore(&shown_);
  records->setFrozenColumns(Field::FirstColumn + (table.tab.freezesDescription ? 1 : 0));
  records->alignColumnRight(0);
  for (int column = Field::FirstColumn; const Column& each : table.tab.columns) {
    if (each.shown == Column::Shown::Centred)
      records->setColumnAlignment(column, Qt::AlignCenter);
    else if (each.shown != Column::Shown::Words)
      records->alignColumnRight(column);
    ++column;
  }
}

// Shows the new content of the table. The row that was current before is current again afterwards, if it still exists.
void TablePage::refreshGrid() {
  const int row = std::clamp(records->currentRowOrZero(), 1, std::max(1, table.records()));
  records->clearColours();
  if (records->model()->columnCount() == 0)
    setUpGrid();
  records->refresh();
  fitColumns();
  for (int each = 1; each <= table.records(); ++each)
    colour(each);
  if (table.records() > 0)
    records->setCurrent(row, Field::FirstColumn);
  updateControls();
}

// Makes each column as wide as its texts need in the user's language, but not narrower than its least width.
void TablePage::fitColumns() {
  constexpr int numberTwips = 500, markTwips = 700;
  records->resizeColumnsToContents();
  int column = 0;
  const auto widenNext = [&](int twips) {
    records->setColumnWidth(column, std::max(platform::pixels(twips), records->columnWidth(column)));
    ++column;
  };
  widenNext(numberTwips);
  widenNext(markTwips);
  for (const Column& each : table.tab.columns)
    widenNext(each.twips);
}

void TablePage::colour(int row) {
  if (table.lookOf(row) != Tab::RowLook::Normal)
    records->setRowColour(row, reservedColour);
  else if (table.isChanged(row))
    colourRowAsChanged(row);
}

void TablePage::updateControls() {
  showState(table.isUsable());
  restore->setEnabled(restore->isEnabled() && table.modelAllowsSaving());
}

}  // namespace configurator
