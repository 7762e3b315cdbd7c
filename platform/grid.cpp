#include "platform/grid.h"

#include <QAbstractTableModel>
#include <QApplication>
#include <QHash>
#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QPointer>
#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>
#include <array>
#include <memory>
#include <utility>

#include "platform/inputqueue.h"
#include "platform/textboxes.h"
#include "platform/window.h"

namespace platform {

// Presents the store to Qt's views. Row 0 of the store is the heading, so row 0 of this model is row 1 of the store.
class Grid::Model : public QAbstractTableModel {
 public:
  explicit Model(Grid& grid) : QAbstractTableModel(&grid), grid_(grid) {}

  void setStore(const Cells* store) {
    beginResetModel();
    store_ = store;
    rowCount_ = bodyRowCount();
    columnCount_ = store_ ? store_->columnCount() : 0;
    endResetModel();
  }

  void refresh() {
    if (!store_ || store_->columnCount() != columnCount_)
      return setStore(store_);
    updateRowCount();
    Q_EMIT dataChanged(index(0, 0), index(rowCount_ - 1, columnCount_ - 1));
    Q_EMIT headerDataChanged(Qt::Horizontal, 0, columnCount_ - 1);
  }

  void refreshRow(int rowNumber) {
    if (rowNumber > 0)
      Q_EMIT dataChanged(index(rowNumber - 1, 0), index(rowNumber - 1, columnCount_ - 1));
    else
      Q_EMIT headerDataChanged(Qt::Horizontal, 0, columnCount_ - 1);
  }

  int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : rowCount_; }
  int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : columnCount_; }

  QVariant data(const QModelIndex& index, int role) const override {
    const int rowNumber = index.row() + 1;
    const int column = index.column();
    switch (role) {
      case Qt::DisplayRole:
        return text(rowNumber, column);
      case Qt::BackgroundRole:
        return brush(grid_.cellColour(rowNumber, column));
      case Qt::TextAlignmentRole:
        return int(alignments.value(column, Qt::AlignLeft | Qt::AlignVCenter));
      default:
        return {};
    }
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (orientation != Qt::Horizontal)
      return {};
    if (role == Qt::DisplayRole)
      return text(0, section).toString().trimmed();
    if (role == Qt::TextAlignmentRole)
      return int(alignments.value(section, Qt::AlignLeft | Qt::AlignVCenter));
    return {};
  }

  QColor colour(int rowNumber, int column) const {
    const QColor cellColour = cellColours.value({rowNumber, column});
    return cellColour.isValid() ? cellColour : rowColours.value(rowNumber);
  }

  QHash<int, QColor> rowColours;
  QHash<std::pair<int, int>, QColor> cellColours;
  QHash<int, Qt::Alignment> alignments;

 private:
  int bodyRowCount() const { return store_ ? qMax(0, store_->rowCountWithHeading() - 1) : 0; }

  // Adds or removes only the last rows, so that the current row and the scroll position stay.
  void updateRowCount() {
    const int newCount = bodyRowCount();
    if (newCount > rowCount_) {
      beginInsertRows({}, rowCount_, newCount - 1);
      rowCount_ = newCount;
      endInsertRows();
    } else if (newCount < rowCount_) {
      beginRemoveRows({}, newCount, rowCount_ - 1);
      rowCount_ = newCount;
      endRemoveRows();
    }
  }

  // Returns an empty text for a cell that the store no longer has. The store may have shrunk since the last refresh().
  QVariant text(int rowNumber, int column) const {
    return store_ && rowNumber < store_->rowCountWithHeading() && column < store_->columnCount()
               ? store_->cell(rowNumber, column)
               : QString();
  }

  static QVariant brush(const QColor& colour) { return colour.isValid() ? QVariant(QBrush(colour)) : QVariant(); }

  const Grid& grid_;
  const Cells* store_ = nullptr;
  int rowCount_ = 0;
  int columnCount_ = 0;
};

// A second view that covers the first columns of the grid, so that these seem to stay in place while the other columns
// scroll. It passes keys, clicks and wheel movements on to the grid.
class Grid::FrozenView : public QTableView {
 public:
  explicit FrozenView(Grid& grid) : QTableView(&grid), grid_(grid) {
    setFocusProxy(&grid);
    setFrameShape(QFrame::NoFrame);
    QPalette shadedPalette = palette();
    shadedPalette.setColor(QPalette::Base, shadedPalette.color(QPalette::AlternateBase));
    setPalette(shadedPalette);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    hide();
  }

  int columnCount = 0;

 protected:
  void wheelEvent(QWheelEvent* event) override { grid_.wheelEvent(event); }

  // Passes mouse events on to the grid. Their positions need no conversion, as both viewports begin at the same point.
  bool viewportEvent(QEvent* event) override {
    switch (event->type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonRelease:
      case QEvent::MouseButtonDblClick:
      case QEvent::MouseMove:
        return grid_.viewportEvent(event);
      default:
        return QTableView::viewportEvent(event);
    }
  }

  void paintEvent(QPaintEvent* event) override {
    QTableView::paintEvent(event);
    QPainter painter(viewport());
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawLine(viewport()->rect().topRight(), viewport()->rect().bottomRight());
  }

 private:
  Grid& grid_;
};

namespace {

void setUp(QTableView& view) {
  view.setSelectionBehavior(QAbstractItemView::SelectRows);
  view.setSelectionMode(QAbstractItemView::SingleSelection);
  view.setEditTriggers(QAbstractItemView::NoEditTriggers);
  view.setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
  view.setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);
  view.setWordWrap(false);
  view.setTabKeyNavigation(false);  // the Tab key leads to the next control
  view.setCornerButtonEnabled(false);
  view.verticalHeader()->hide();
  view.verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
  view.verticalHeader()->setDefaultSectionSize(view.fontMetrics().height() + 8);
  view.horizontalHeader()->setHighlightSections(false);
  view.horizontalHeader()->setSectionsClickable(true);
}

}  // namespace

Grid::Grid(QWidget* parent) : QTableView(parent), model_(new Model(*this)), frozenView_(new FrozenView(*this)) {
  for (QTableView* view : {static_cast<QTableView*>(this), static_cast<QTableView*>(frozenView_)}) {
    setUp(*view);
    view->setModel(model_);
    connect(view->horizontalHeader(), &QHeaderView::sectionClicked, this, &Grid::headingClicked);
  }
  connect(this, &QTableView::clicked, this,
          [this](const QModelIndex& index) { Q_EMIT cellClicked(index.row() + 1, index.column()); });
  connect(this, &QTableView::doubleClicked, this,
          [this](const QModelIndex& index) { Q_EMIT cellActivated(index.row() + 1, index.column()); });
  frozenView_->setSelectionModel(selectionModel());
  // A heading looks the same whatever is selected. With the rows' selection model, it would check all rows each time
  // that it is painted.
  for (QTableView* view : {static_cast<QTableView*>(this), static_cast<QTableView*>(frozenView_)})
    view->horizontalHeader()->setSelectionModel(new QItemSelectionModel(model_, view));
  connect(verticalScrollBar(), &QScrollBar::valueChanged, frozenView_->verticalScrollBar(), &QScrollBar::setValue);
  connect(frozenView_->verticalScrollBar(), &QScrollBar::valueChanged, verticalScrollBar(), &QScrollBar::setValue);
  // By itself, the frozen view would learn of added rows only later, and keep the grid from scrolling to them.
  connect(verticalScrollBar(), &QScrollBar::rangeChanged, frozenView_->verticalScrollBar(), &QScrollBar::setRange);
  connect(horizontalHeader(), &QHeaderView::sectionResized, this, [this](int column, int, int width) {
    if (column < frozenView_->columnCount)
      frozenView_->setColumnWidth(column, width);
    placeFrozenView();
  });
  connect(frozenView_->horizontalHeader(), &QHeaderView::sectionResized, this, [this](int column, int, int width) {
    if (column < frozenView_->columnCount)
      setColumnWidth(column, width);
  });
}

void Grid::setStore(const Cells* store) {
  model_->setStore(store);
  setFrozenColumns(frozenView_->columnCount);
}

void Grid::refresh() {
  model_->refresh();
}

void Grid::refreshRow(int rowNumber) {
  model_->refreshRow(rowNumber);
}

void Grid::setFrozenColumns(int count) {
  frozenView_->columnCount = count;
  for (int column = 0; column < model_->columnCount(); ++column) {
    // When the frozen view shows a hidden column again, it resets the column to an old width, and the grid takes over
    // this width. So the column's width in the grid is saved first and restored afterwards.
    const int width = columnWidth(column);
    frozenView_->setColumnHidden(column, column >= count || isColumnHidden(column));
    frozenView_->setColumnWidth(column, width);
  }
  frozenView_->setVisible(count > 0);
  placeFrozenView();
}

void Grid::setColumnWidthTwips(int column, int width) {
  setColumnHidden(column, width <= 0);
  if (width > 0)
    setColumnWidth(column, twipsToPixels(width));
  frozenView_->setColumnHidden(column, width <= 0 || column >= frozenView_->columnCount);
  placeFrozenView();
}

int Grid::currentRow() const {
  return currentIndex().isValid() ? currentIndex().row() + 1 : 0;
}

int Grid::currentColumn() const {
  return currentIndex().isValid() ? hiddenColumn_.value_or(currentIndex().column()) : 0;
}

void Grid::setCurrentCell(int rowNumber, int column) {
  const bool isShown = column < model_->columnCount();
  const QModelIndex cell = model_->index(rowNumber - 1, isShown ? column : firstReachableColumn_);
  if (!cell.isValid() && currentIndex().isValid()) {
    lastCell_ = currentIndex();
    wayBack_ = rowNumber < 1 ? MoveDown : MoveUp;
  }
  setCurrentIndex(cell);
  hiddenColumn_ = isShown ? std::nullopt : std::optional(column);
}

void Grid::leadToOtherRow(const QWidget& rowEditor, const QKeyEvent& key, std::optional<int> typedListOffset) {
  auto* const grid = qobject_cast<Grid*>(rowEditor.parentWidget()->window()->focusWidget());
  if (grid == nullptr)
    return;
  const bool wasInTypedList = grid->isInTypedList_;
  const int column = grid->currentColumn() + (wasInTypedList ? 0 : typedListOffset.value_or(0));
  grid->setCurrentCell(grid->currentRow() + (key.key() == Qt::Key_Up ? -1 : 1),
                       qMax(column, grid->firstReachableColumn_));
  grid->isInTypedList_ = wasInTypedList || typedListOffset.has_value();
}

void Grid::setTopRow(int rowNumber) {
  scrollTo(model_->index(rowNumber - 1, 0), PositionAtTop);
}

void Grid::setRowColour(int rowNumber, const QColor& colour) {
  model_->rowColours.insert(rowNumber, colour);
  refreshRow(rowNumber);
}

void Grid::setCellColour(int rowNumber, int column, const QColor& colour) {
  model_->cellColours.insert({rowNumber, column}, colour);
  refreshRow(rowNumber);
}

QColor Grid::cellColour(int rowNumber, int column) const {
  return model_->colour(rowNumber, column);
}

void Grid::clearColours() {
  model_->rowColours.clear();
  model_->cellColours.clear();
  refresh();
}

void Grid::setColumnAlignment(int column, Qt::Alignment alignment) {
  model_->alignments.insert(column, alignment);
  refresh();
}

void Grid::alignColumnRight(int column) {
  setColumnAlignment(column, Qt::AlignRight | Qt::AlignVCenter);
}

void Grid::scrollTo(const QModelIndex& index, ScrollHint hint) {
  const int scrollPosition = horizontalScrollBar()->value();
  QTableView::scrollTo(index, hint);
  if (index.column() < frozenView_->columnCount) {
    horizontalScrollBar()->setValue(scrollPosition);
    return;
  }
  const int overlap = (frozenView_->isHidden() ? 0 : frozenView_->width()) - visualRect(index).left();
  if (overlap > 0)
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() - overlap);
}

// In the area of the frozen view, returns the cell that is seen there, not the one below it.
QModelIndex Grid::indexAt(const QPoint& position) const {
  const bool isFrozen = !frozenView_->isHidden() && position.x() >= 0 && position.x() < frozenView_->width();
  return isFrozen ? frozenView_->indexAt(position) : QTableView::indexAt(position);
}

QModelIndex Grid::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
  constexpr std::array actionsWithinColumn{MoveUp, MoveDown, MovePageUp, MovePageDown};
  if (std::ranges::find(actionsWithinColumn, action) == actionsWithinColumn.end())
    hiddenColumn_.reset();
  if (!currentIndex().isValid() && lastCell_.isValid())
    return action == wayBack_ ? QModelIndex(lastCell_) : QModelIndex();
  const QModelIndex cell = QTableView::moveCursor(action, modifiers);
  return cell.column() < firstReachableColumn_ ? cell.siblingAtColumn(firstReachableColumn_) : cell;
}

void Grid::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
  isInTypedList_ = false;
  QTableView::currentChanged(current, previous);
}

void Grid::mousePressEvent(QMouseEvent* event) {
  isInTypedList_ = false;
  hiddenColumn_.reset();
  QTableView::mousePressEvent(event);
}

void Grid::keyPressEvent(QKeyEvent* event) {
  const bool hasCurrentCell = currentIndex().isValid();
  const int row = currentRow();
  const QPointer<Grid> self = this;
  if (hasCurrentCell && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
    Q_EMIT cellActivated(currentRow(), currentColumn());
  else if (hasCurrentCell && event->key() == Qt::Key_Space)
    clickCurrentCell(*event);
  else if (typesCharacter(*event))
    emitCellTyped(*event);
  else
    return QTableView::keyPressEvent(event);
  // If the row's editor has closed and not led to another row, the user has pressed Escape there. That ends his list.
  if (self && currentRow() == row && window()->isActiveWindow())
    isInTypedList_ = false;
}

void Grid::clickCurrentCell(const QKeyEvent& event) {
  selectionModel()->select(currentIndex(), selectionCommand(currentIndex(), &event));
  Q_EMIT cellClicked(currentRow(), currentColumn());
}

// The event is ignored if no slot has a use for the key, so that Qt passes it on to the window.
void Grid::emitCellTyped(QKeyEvent& event) {
  if (!currentIndex().isValid())
    return event.ignore();
  const QPointer<Grid> self = this;
  const std::weak_ptr<QEvent> key = InputQueue::forward(event, window()->windowHandle());
  Q_EMIT cellTyped(currentRow(), currentColumn());
  if (key.expired() || !self || window()->focusWidget() != this)
    return;
  InputQueue::discard(key);
  event.ignore();
}

void Grid::resizeEvent(QResizeEvent* event) {
  QTableView::resizeEvent(event);
  placeFrozenView();
}

void Grid::updateGeometries() {
  QTableView::updateGeometries();
  placeFrozenView();
}

void Grid::placeFrozenView() {
  if (frozenView_->isHidden())
    return;
  int width = 0;
  for (int column = 0; column < frozenView_->columnCount; ++column)
    width += columnWidth(column);
  const QRect area = viewport()->geometry();
  const int headerHeight = horizontalHeader()->height();
  frozenView_->horizontalHeader()->setFixedHeight(headerHeight);
  frozenView_->setGeometry(area.left(), area.top() - headerHeight, width, area.height() + headerHeight);
}

}  // namespace platform
