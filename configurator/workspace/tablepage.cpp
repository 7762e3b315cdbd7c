#include "configurator/workspace/tablepage.h"

#include <QVBoxLayout>

#include "configurator/core/report.h"
#include "configurator/databases/editor/editorwindow.h"
#include "platform/boxes.h"
#include "platform/controls.h"

namespace configurator {
namespace {

namespace boxes = platform::boxes;

constexpr auto editCaption = Text{27};
constexpr auto restoreCaption = Text{190};
constexpr auto saveCaption = Text{189};
constexpr auto fileMissing = Text{729};
constexpr auto rowIsReserved = Text{761};
constexpr auto dataRestored = Text{739};
constexpr auto fromWorkArea = Text{1159};
constexpr auto dataSaved = Text{728};
constexpr auto inWorkArea = Text{1158};

const QColor changedColour(0xdc, 0xf5, 0xdd);
const QColor lockedColour(0xec, 0xee, 0xf1);

QPushButton* button(const char* icon, const QString& caption) {
  return new QPushButton(platform::icon(icon), caption);
}

}  // namespace

TablePage::TablePage(Session& session, const Database& database)
    : table(session, database),
      grid(new platform::Grid),
      edit(button("edit", session.texts.trimmed(editCaption))),
      restore(button("undo", session.texts.trimmed(restoreCaption))),
      save(button("save", session.texts.trimmed(saveCaption))),
      missing(new QLabel(session.texts[fileMissing] + databaseName(session.texts, database))),
      session_(session) {
  missing->setAlignment(Qt::AlignCenter);
  connect(grid, &platform::Grid::opened, this, &TablePage::openEditor);
  connect(edit, &QPushButton::clicked, this, [this] { openEditor(grid->currentRow()); });
  connect(restore, &QPushButton::clicked, this, [this] {
    if (read())
      tellDone(dataRestored, fromWorkArea);
  });
  connect(save, &QPushButton::clicked, this, [this] {
    if (write())
      tellDone(dataSaved, inWorkArea);
  });

  auto* source = new QLabel;
  if (session.FlagPenDrive)
    source->setPixmap(platform::icon("pendrive").pixmap(24, 24));

  auto* commands = new QHBoxLayout;
  commands->addWidget(edit);
  commands->addStretch(1);
  commands->addWidget(source);
  commands->addWidget(restore);
  commands->addWidget(save);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(12, 12, 12, 12);
  layout->setSpacing(10);
  layout->addLayout(commands);
  layout->addWidget(grid, 1);
  layout->addWidget(missing, 1);
  refresh();
}

bool TablePage::read() {
  if (table.isPresent() || table.records() > 0)  // a database that is gone was not restored
    return carryOut(table.database.names.routines.load, &Table::read);
  refresh();
  return true;
}

bool TablePage::write() {
  return carryOut(table.database.names.routines.save, &Table::write);
}

bool TablePage::carryOut(const char* routine, void (Table::*step)()) {
  const Trap trap{.name = routine, .module = "AllDbInGrid", .box = Trap::Box::Routine};
  const bool done = trapped(session_, trap, false, [this, step] {
    (table.*step)();
    return true;
  });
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
    grid->setRowColour(row, changedColour);
}

void TablePage::refresh() {
  const bool present = table.isPresent();
  grid->setVisible(present);
  missing->setVisible(!present);
  edit->setEnabled(present && table.records() > 0);
  restore->setEnabled(present);
  save->setEnabled(!table.DbSalvato);
  Q_EMIT stateChanged();
}

void TablePage::tellDone(Text done, Text onPenDrive) const {
  const TestiLingua& texts = session_.texts;
  if (session_.FlagPenDrive)
    boxes::information(texts[done] + "----> " + texts[onPenDrive] + "    ", "  PenDrive USB");
  else
    boxes::information(texts[done]);
}

}  // namespace configurator
