#pragma once

#include <QTableView>

#include "platform/cells.h"

namespace platform {

// Shows a store of cells. Row 0 is the heading, the first columns can stay in place while the rest scrolls. The store
// belongs to its owner and may change behind the grid; refresh() shows it.
class Grid : public QTableView {
  Q_OBJECT

 public:
  explicit Grid(QWidget* parent = nullptr);

  void setStore(const Cells* store);
  void refresh();  // after changes of the store
  void refreshRow(int row);
  void setFrozenColumns(int count);
  void setColumnTwips(int column, int width);  // 0 hides the column

  int currentRow() const;  // store row, 0 when none
  int currentColumn() const;
  void setCurrent(int row, int column);  // fires no signal
  void setTopRow(int row);               // scrolls it to the top
  // Colours lie over the cells, outside their texts, and stay when a text changes. An invalid colour removes one.
  void setRowColour(int row, const QColor& colour);
  void setCellColour(int row, int column, const QColor& colour);
  QColor cellColour(int row, int column) const;  // the cell's own or its row's
  void clearColours();
  void setColumnAlignment(int column, Qt::Alignment alignment);
  void setAmountColumn(int column);  // right-aligned, heading and all

  void scrollTo(const QModelIndex& index, ScrollHint hint = EnsureVisible) override;

 Q_SIGNALS:
  void picked(int row, int column);  // a click, or the space bar on the current cell; headings excluded
  void opened(int row, int column);  // double click or Enter
  void headingPicked(int column);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void updateGeometries() override;

 private:
  class Model;
  class FrozenView;
  void placeFrozen();
  Model* model_;
  FrozenView* frozen_;
};

}  // namespace platform
