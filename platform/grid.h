#pragma once

#include <QTableView>
#include <optional>

#include "platform/cells.h"

namespace platform {

// Shows a table of cells, the store. Row 0 is the heading, and the first columns can stay in place while the others
// scroll. The caller owns the store, and calls refresh() after changing it. The user can select one row, unless the
// program sets another selection mode.
class Grid : public QTableView {
  Q_OBJECT

 public:
  explicit Grid(QWidget* parent = nullptr);

  void setStore(const Cells* store);
  void refresh();
  void refreshRow(int rowNumber);  // 0: the heading
  void setFrozenColumns(int count);
  void setColumnWidthTwips(int column, int width);  // 0 hides the column

  int currentRow() const;     // row of the store; 0: no cell is current
  int currentColumn() const;  // 0 also if no cell is current
  // Emits neither cellClicked() nor cellActivated(). For a column that the store lacks, the row's first cell that a key
  // can reach looks current. But currentColumn() and the signals give the requested column, until the user clicks or
  // moves to the side.
  void setCurrentCell(int rowNumber, int column);
  void setTopRow(int rowNumber);  // scrolls the row to the top
  // No key leads to the columns before this one, which show the number of the row, for example.
  void setFirstReachableColumn(int column) { firstReachableColumn_ = column; }
  // For the window in which the user edits a row: moves the current cell of the grid below to the row that the key
  // leads to, which is the next one for Enter. Beyond the last row, no cell is current, so that nothing is typed over:
  // only the up arrow leads back to the last row. typedListOffset counts from the current column to that of the list
  // that the user types; nullopt if the row does not tell it. The first row that tells it decides for the whole list.
  static void leadToOtherRow(const QWidget& rowEditor, const QKeyEvent& key, std::optional<int> typedListOffset = {});
  // Background colours. They belong to the row or cell, not to its text, and stay when the text changes. An invalid
  // colour removes the colour that the row or cell had.
  void setRowColour(int rowNumber, const QColor& colour);
  void setCellColour(int rowNumber, int column, const QColor& colour);
  virtual QColor cellColour(int rowNumber, int column) const;  // the cell's own colour, else that of its row
  void clearColours();
  void setColumnAlignment(int column, Qt::Alignment alignment);
  void alignColumnRight(int column);  // aligns the texts and the heading to the right

  void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;
  QModelIndex indexAt(const QPoint& position) const override;

 Q_SIGNALS:
  void cellClicked(int rowNumber, int column);    // a click, or the space bar on the current cell; headings excluded
  void cellActivated(int rowNumber, int column);  // double click or Enter
  // The user types on the current cell. All characters go to the control that a slot gives the focus, or to the modal
  // window that it opens. If it does neither, the grid's window gets them.
  void cellTyped(int rowNumber, int column);
  void headingClicked(int column);

 protected:
  QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;
  void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
  void mousePressEvent(QMouseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void updateGeometries() override;

 private:
  class Model;
  class FrozenView;
  void clickCurrentCell(const QKeyEvent& event);
  void emitCellTyped(QKeyEvent& event);
  void placeFrozenView();
  Model* model_;
  FrozenView* frozenView_;
  int firstReachableColumn_ = 0;
  std::optional<int> hiddenColumn_;  // the current column, if the store lacks it
  bool isInTypedList_ = false;      // leadToOtherRow() has led here from a row that tells the column of the user's list
  QPersistentModelIndex lastCell_;  // current before the user left the table at its end or its beginning
  CursorAction wayBack_ = MoveUp;   // leads from there to lastCell_
};

}  // namespace platform
