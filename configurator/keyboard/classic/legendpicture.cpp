#include "configurator/keyboard/classic/legendpicture.h"

#include <QPainter>
#include <algorithm>

namespace configurator::classic {
namespace {

constexpr int tierHeight = 16;
constexpr int gap = 5;  // between a legend and its line, and between the legends and the keyboard

struct Placed {
  QLabel* label;
  QPoint start;  // where the line begins, on the key
  bool above;
  int tier = 0;  // of the legend; 1: next to the keyboard
};

// A vertical line joins each legend to its key. Returns the row for a legend: the row nearest to the keyboard in which
// the text of the legend does not cover the line of another legend.
int nearestFreeTier(const Placed& legend, const std::vector<Placed>& toTheRight) {
  const int end = legend.start.x() + legend.label->width() + 2 * gap;
  int tier = 1;
  for (const Placed& other : toTheRight)
    if (other.above == legend.above && other.start.x() <= end)
      tier = std::max(tier, other.tier + 1);
  return tier;
}

}  // namespace

LegendPicture::LegendPicture(std::vector<Legend> legends) : keyboard_(QPoint(), pcKeyboardSize(picturedKey)) {
  QFont small = font();
  small.setPointSizeF(8.25);
  setFont(small);
  std::ranges::sort(legends, std::greater{},
                    [](const Legend& each) { return pcKeyRect(each.key, picturedKey).center().x(); });
  std::vector<Placed> placed;
  int top = 0;
  for (const Legend& legend : legends) {
    const QRect key = pcKeyRect(legend.key, picturedKey).toRect();
    const bool above = key.center().y() < keyboard_.center().y();
    Placed next{new QLabel(legend.caption, this), {key.center().x(), above ? key.top() + 6 : key.bottom() - 6}, above};
    next.label->resize(next.label->sizeHint().width(), tierHeight);
    next.tier = nearestFreeTier(next, placed);
    top = std::max(top, above ? next.tier * tierHeight + gap : 0);
    placed.push_back(next);
  }
  keyboard_.moveTop(top);
  for (const auto& [label, start, above, tier] : placed) {
    label->move(start.x() + gap,
                above ? top - gap - tier * tierHeight : keyboard_.bottom() + gap + (tier - 1) * tierHeight);
    lines_.emplace_back(start + keyboard_.topLeft(), QPoint(start.x(), label->y() + tierHeight / 2));
    words.push_back(label);
  }
  setFixedSize(childrenRect().united(keyboard_).size());
}

void LegendPicture::setPicture(const QPixmap& picture) {
  picture_ = picture;
  update();
}

void LegendPicture::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.drawPixmap(keyboard_, picture_);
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
