#include "configurator/keyboard/classic/legendpicture.h"

#include <QPainter>
#include <algorithm>

namespace configurator::classic {
namespace {

constexpr int rowHeight = 16;
constexpr int gap = 5;  // between a legend and its line, and between the legends and the keyboard

struct PlacedLabel {
  QLabel* label;
  QPoint start;  // where the line begins, on the key
  bool isAbove;
  int row = 0;  // of the legend; 1: next to the keyboard
};

// Returns the row for a new label, as near to the keyboard as possible. The label must not cover the line from another
// label to its key.
int nearestFreeRow(const PlacedLabel& newLabel, const std::vector<PlacedLabel>& labelsToTheRight) {
  const int rightEdge = newLabel.start.x() + newLabel.label->width() + 2 * gap;
  int row = 1;
  for (const PlacedLabel& other : labelsToTheRight)
    if (other.isAbove == newLabel.isAbove && other.start.x() <= rightEdge)
      row = std::max(row, other.row + 1);
  return row;
}

}  // namespace

LegendPicture::LegendPicture(std::vector<Legend> legends) : keyboardRect_(QPoint(), pcKeyboardSize(pictureKeySize)) {
  QFont smallFont = font();
  smallFont.setPointSizeF(8.25);
  setFont(smallFont);
  std::ranges::sort(legends, std::greater{},
                    [](const Legend& each) { return pcKeyRect(each.key, pictureKeySize).center().x(); });
  std::vector<PlacedLabel> placedLabels;
  int keyboardTop = 0;
  for (const Legend& legend : legends) {
    const QRect keyRect = pcKeyRect(legend.key, pictureKeySize).toRect();
    const bool isAbove = keyRect.center().y() < keyboardRect_.center().y();
    PlacedLabel newLabel{new QLabel(legend.caption, this),
                         {keyRect.center().x(), isAbove ? keyRect.top() + 6 : keyRect.bottom() - 6},
                         isAbove};
    newLabel.label->resize(newLabel.label->sizeHint().width(), rowHeight);
    newLabel.row = nearestFreeRow(newLabel, placedLabels);
    keyboardTop = std::max(keyboardTop, isAbove ? newLabel.row * rowHeight + gap : 0);
    placedLabels.push_back(newLabel);
  }
  keyboardRect_.moveTop(keyboardTop);
  for (const auto& [label, start, isAbove, row] : placedLabels) {
    label->move(start.x() + gap,
                isAbove ? keyboardTop - gap - row * rowHeight : keyboardRect_.bottom() + gap + (row - 1) * rowHeight);
    lines_.emplace_back(start + keyboardRect_.topLeft(), QPoint(start.x(), label->y() + rowHeight / 2));
    labels.push_back(label);
  }
  setFixedSize(childrenRect().united(keyboardRect_).size());
}

void LegendPicture::setPicture(const QPixmap& picture) {
  picture_ = picture;
  update();
}

void LegendPicture::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.drawPixmap(keyboardRect_, picture_);
  const QColor colour = palette().color(QPalette::Link);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(0.5, 0.5);
  painter.setPen(colour);
  painter.setBrush(colour);
  for (const QLine& line : lines_) {
    painter.drawPolyline(QPolygon({line.p1(), line.p2(), line.p2() + QPoint(2, 0)}));
    painter.drawEllipse(line.p1(), 2, 2);
  }
}

}  // namespace configurator::classic
