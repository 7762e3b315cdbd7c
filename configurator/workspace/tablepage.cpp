#include "configurator/workspace/tablepage.h"

#include "configurator/databases/editor/editorwindow.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto rowIsReserved = Text{761};

const QColor lockedColour(0xec, 0xee, 0xf1);

}  // namespace

TablePage::TablePage(Session& session, const Database& described)
    : Page(session, described, new platform::Grid), table(session, described) {
  refresh();
}

bool TablePage::read() {
  if (table.isPresent() || table.records() > 0)  // a database that is gone was not restored
    return showAfter(table.database.names.routines.load, &Table::read);
  refresh();
  return true;
}

bool TablePage::write() {
  return showAfter(table.database.names.routines.save, &Table::write);
}

bool TablePage::showAfter(const char* routine, void (Table::*step)()) {
  const bool done = carryOut(routine, [this, step] { (table.*step)(); });
  if (done)
    showTable();
  return done;
}

void TablePage::openEditor(int row) {
  if (table.isLocked(row))
    return boxes::exclamation(session_.texts[rowIsReserved]);
  DbEditor editor(session_, table.database, window(), RowToEdit{&table.cells, row});
  connect(&editor, &DbEditor::rowChanged, this, [this, row] {
    table.DbSalvato = false;
    colour(row);
    fitColumns();
    refresh();
  });
  const int caller = std::exchange(session_.CodiceChiamante, openingOf(table.database.names.editor).CodiceChiamante);
  editor.placeBy(*window(), 600, 900);
  editor.showModal();
  session_.CodiceChiamante = caller;
}

// The user stays where he was.
void TablePage::showTable() {
  const int row = std::clamp(grid->currentRow(), 1, std::max(1, table.records()));
  grid->clearColours();
  if (grid->model()->columnCount() == 0) {
    grid->setStore(&table.cells);
    grid->setFrozenColumns(Field::FirstColumn + 1);
    for (int column = Field::FirstColumn + 1; column < table.cells.columns(); ++column)
      grid->setAmountColumn(column);
  }
  grid->refresh();
  fitColumns();
  for (int each = 1; each <= table.records(); ++each)
    colour(each);
  if (table.records() > 0)
    grid->setCurrent(row, Field::FirstColumn);
  refresh();
}

// Most descriptions are short, yet there must be room for the long ones.
void TablePage::fitColumns() {
  constexpr int descriptionWidth = 200;
  grid->resizeColumnsToContents();
  grid->setColumnWidth(Field::FirstColumn, std::max(descriptionWidth, grid->columnWidth(Field::FirstColumn)));
}

void TablePage::colour(int row) {
  if (table.isLocked(row))
    grid->setRowColour(row, lockedColour);
  else if (table.isChanged(row))
    colourChanged(row);
}

}  // namespace configurator
