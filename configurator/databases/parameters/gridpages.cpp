#include "configurator/databases/parameters/gridpages.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>

#include "configurator/core/datawords.h"
#include "configurator/core/messages.h"
#include "configurator/databases/engine/field.h"
#include "configurator/databases/parameters/rowprompts.h"
#include "platform/controls.h"
#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr auto groupLink = Text{56};
constexpr auto groupName = Text{59};
constexpr auto groupsHeading = Text{196};

constexpr int textColumn = 1;  // takes the room that the other columns leave

QToolButton* makeArrowButton(Qt::ArrowType direction) {
  auto* button = new QToolButton;
  button->setArrowType(direction);
  button->setFixedSize(34, 34);
  return button;
}

// Follows the keys in the boxes that ask for a row's values. The up and down arrows confirm a box like Enter.
class RowKeys : public QObject {
 public:
  RowKeys() { qApp->installEventFilter(this); }

  // How many rows an answer leads down: only the up arrow leads to the row above.
  int rowOffset() const { return lastKey_ == Qt::Key_Up ? -1 : 1; }

  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::MouseButtonPress)
      lastKey_ = 0;
    if (event->type() != QEvent::KeyPress || qobject_cast<QLineEdit*>(watched) == nullptr)
      return false;
    const int key = static_cast<const QKeyEvent*>(event)->key();
    const bool isArrow = key == Qt::Key_Up || key == Qt::Key_Down;
    if (isArrow) {
      QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
      QCoreApplication::sendEvent(watched, &enter);
    }
    lastKey_ = key;
    return isArrow;
  }

 private:
  int lastKey_ = 0;
};

}  // namespace

GridPage::GridPage(const Session& session, TableRows& rows, RowPrompt promptForRow, std::vector<Column> columns)
    : RowsPage(session, rows),
      cells(1, 1 + static_cast<int>(columns.size())),
      grid(new platform::Grid),
      layout_(new QHBoxLayout(this)),
      promptForRow_(promptForRow),
      columns_(std::move(columns)) {
  constexpr int numberTwips = 700;
  int columnIndex = 0;
  for (const Column& column : columns_)
    cells.setText(0, ++columnIndex, session.texts.trimmed(column.heading));
  grid->setStore(&cells);
  grid->setColumnWidthTwips(0, numberTwips);
  grid->setFirstReachableColumn(textColumn);
  grid->alignColumnRight(0);
  columnIndex = 0;
  for (const Column& column : columns_)
    grid->setColumnWidthTwips(++columnIndex, column.twips);
  grid->horizontalHeader()->setSectionResizeMode(textColumn, QHeaderView::Stretch);
  for (const auto signal : {&platform::Grid::cellClicked, &platform::Grid::cellActivated, &platform::Grid::cellTyped})
    connect(grid, signal, this, &GridPage::editRow);
  layout_->setContentsMargins({});
  layout_->setSpacing(12);
  layout_->addWidget(grid, 1);
  setFocusProxy(grid);
}

void GridPage::showRows() {
  cells.resize(1 + static_cast<int>(rows_.size()), cells.columnCount());
  int rowNumber = 0;
  for (const TableRow& row : rows_) {
    ++rowNumber;
    cells.setText(rowNumber, 0, QString::number(rowNumber) + ' ');
    const Cells texts = gridTexts(row.cells);
    for (int column = 1; column < cells.columnCount(); ++column)
      cells.setText(rowNumber, column, texts[column - 1]);
  }
  grid->refresh();
  if (grid->currentRow() == 0)
    grid->setCurrentCell(1, textColumn);
}

void GridPage::editRow(int rowNumber, int clickedColumn) {
  if (!opensRow(clickedColumn))
    return;
  TableRow& row = rows_.at(static_cast<std::size_t>(rowNumber - 1));
  const Cells oldCells = row.cells;
  const RowKeys keys;
  const bool isAnswered = promptForRow_(
      session_, rowNumber, columns_.at(static_cast<std::size_t>(std::max(clickedColumn - 1, 0))).cellIndex, row.cells);
  if (row.cells != oldCells) {
    row.hasValue = true;
    showRows();
    Q_EMIT edited();
  }
  grid->setCurrentCell(rowNumber + (isAnswered ? keys.rowOffset() : 0), clickedColumn);
}

TableNamesPage::TableNamesPage(const Session& session, TableRows& rows)
    : GridPage(session, rows, promptForRestaurantTable,
               {{words::description, 7000, tableCell::name}, {words::priceLevel, 1600, tableCell::priceLevel}}) {
  grid->setToolTip(session.texts.trimmed(words::clickToEdit));
}

ModifiersPage::ModifiersPage(const Session& session, TableRows& rows, const platform::CellStore* groups)
    : GridPage(session, rows, promptForModifier, columnsFor(session)), groups_(groups) {
  if (!session.isOnRegister())
    buildGroupScrollArrows();
}

std::vector<GridPage::Column> ModifiersPage::columnsFor(const Session& session) {
  using namespace modifierCell;
  if (session.isOnRegister())
    return {{words::description, 4300, text}, {words::groupNumber, 1800, group}, {words::flags, 1100, flag}};
  return {
      {words::description, 3400, text}, {groupLink, 1800, group}, {words::flags, 1100, flag}, {groupName, 2700, group}};
}

Cells ModifiersPage::gridTexts(const Cells& row) const {
  const qint64 group = platform::leadingInteger(row[modifierCell::group]);
  const bool isKnown = group >= 1 && group <= groupCount();
  return row + Cells{isKnown ? groups_->text(static_cast<int>(group), Field::FirstColumn) : QString()};
}

void ModifiersPage::buildGroupScrollArrows() {
  firstGroupsButton = makeArrowButton(Qt::UpArrow);
  lastGroupsButton = makeArrowButton(Qt::DownArrow);
  auto* caption = new QLabel(session_.texts.trimmed(groupsHeading));
  auto* layout = new QVBoxLayout;
  layout->addWidget(caption);
  for (QToolButton* button : {firstGroupsButton, lastGroupsButton}) {
    button->setEnabled(groupCount() > 0);
    layout->addWidget(button, 0, Qt::AlignHCenter);
  }
  layout->addStretch(1);
  layout_->insertLayout(0, layout);
  connect(firstGroupsButton, &QToolButton::clicked, this, [this] { Q_EMIT groupScrollRequested(1); });
  connect(lastGroupsButton, &QToolButton::clicked, this,
          [this] { Q_EMIT groupScrollRequested(std::max(1, groupCount() - 1)); });
}

}  // namespace configurator
