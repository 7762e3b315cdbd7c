#include "configurator/workspace/tablepage.h"

#include "configurator/databases/editor/editorwindow.h"
#include "platform/boxes.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto rowIsReserved = Text{761};

const QColor ownColour(0xdd, 0xe0, 0xe5);

}  // namespace

TablePage::TablePage(Session& session, const Tab& tab)
    : Page(session, tab.database, new platform::Grid), table(session, tab) {
  refresh();
}

bool TablePage::read() {
  if (table.isPresent() || table.records() > 0)  // a database that is gone was not restored
    return showAfter(database.names.routines.load, &Table::read);
  refresh();
  return true;
}

bool TablePage::write() {
  return showAfter(database.names.routines.save, &Table::write);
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
  DbEditor editor(session_, database, window(), RowToEdit{&table.cells, row});
  connect(&editor, &DbEditor::rowChanged, this, [this, row] {
    table.DbSalvato = false;
    colour(row);
    fitColumns();
    refresh();
  });
  const int caller = std::exchange(session_.CodiceChiamante, openingOf(database.names.editor).CodiceChiamante);
  editor.placeBy(*window(), 600, 900);
  editor.showModal();
  session_.CodiceChiamante = caller;
}

void TablePage::layOut() {
  grid->setStore(&shown_);
  grid->setFrozenColumns(Field::FirstColumn + (table.tab.freezesDescription ? 1 : 0));
  grid->setAmountColumn(0);
  for (int column = Field::FirstColumn; const Column& each : table.tab.columns) {
    if (each.shown == Column::Shown::Centred)
      grid->setColumnAlignment(column, Qt::AlignCenter);
    else if (each.shown != Column::Shown::Words)
      grid->setAmountColumn(column);
    ++column;
  }
}

// The user stays where he was.
void TablePage::showTable() {
  const int row = std::clamp(grid->currentRow(), 1, std::max(1, table.records()));
  grid->clearColours();
  if (grid->model()->columnCount() == 0)
    layOut();
  grid->refresh();
  fitColumns();
  for (int each = 1; each <= table.records(); ++each)
    colour(each);
  if (table.records() > 0)
    grid->setCurrent(row, Field::FirstColumn);
  refresh();
}

// The words of some languages need more room than the tab gives them.
void TablePage::fitColumns() {
  constexpr int numberTwips = 500, markTwips = 700;
  grid->resizeColumnsToContents();
  int column = 0;
  const auto widenNext = [&](int twips) {
    grid->setColumnWidth(column, std::max(platform::pixels(twips), grid->columnWidth(column)));
    ++column;
  };
  widenNext(numberTwips);
  widenNext(markTwips);
  for (const Column& each : table.tab.columns)
    widenNext(each.twips);
}

void TablePage::colour(int row) {
  if (table.greyOf(row) != Tab::Grey::No)
    grid->setRowColour(row, ownColour);
  else if (table.isChanged(row))
    colourChanged(row);
}

void TablePage::refresh() {
  showState(table.isPresent());
  restore->setEnabled(restore->isEnabled() && table.canBeSaved());
}

}  // namespace configurator
