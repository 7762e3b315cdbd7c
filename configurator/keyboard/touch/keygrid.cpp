#include "configurator/keyboard/touch/keygrid.h"

#include <QPainter>

namespace configurator::touch {
namespace {

constexpr int gap = 8;  // free space around every key, in which the marker is drawn

}  // namespace

KeyGrid::KeyGrid(int positionCount, const QSize& minKeySize, QWidget* parent) : QWidget(parent) {
  pageLayout_.cells.resize(positionCount);
  for (int position = 0; position < positionCount; ++position)
    connect(buttons_.emplace_back(new ColourButton(minKeySize, this)), &QAbstractButton::clicked, this,
            [this, position] {
              button(position)->setFocus();
              Q_EMIT clicked(position);
            });
  setMinimumSize(gap + pageColumnCount * (minKeySize.width() + gap),
                 gap + positionCount / pageColumnCount * (minKeySize.height() + gap));
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void KeyGrid::setPageLayout(const PageLayout& pageLayout) {
  pageLayout_ = pageLayout;
  for (int position = positionCount() - 1; position >= 0; --position) {
    button(position)->setVisible(pageLayout.positionOfKeyAt(position) == position);
    if (sizeAt(position) != KeySize::Standard)
      button(position)->raise();
  }
  placeKeys();
}

void KeyGrid::setMarker(std::optional<Area> marker) {
  marker_ = marker;
  update();
}

QRect KeyGrid::rectOf(const Area& area) const {
  const int columnWidth = (width() - gap) / pageColumnCount;
  const int rowHeight = (height() - gap) / (positionCount() / pageColumnCount);
  return {gap + area.position % pageColumnCount * columnWidth, gap + area.position / pageColumnCount * rowHeight,
          columnSpan(area.size) * columnWidth - gap, rowSpan(area.size) * rowHeight - gap};
}

void KeyGrid::placeKeys() {
  for (int position = 0; position < positionCount(); ++position)
    button(position)->setGeometry(rectOf({position, sizeAt(position)}));
}

void KeyGrid::resizeEvent(QResizeEvent*) {
  placeKeys();
}

void KeyGrid::paintEvent(QPaintEvent*) {
  if (!marker_)
    return;
  constexpr int margin = gap / 2;
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(QColor(markerColour), 3));
  painter.drawRoundedRect(rectOf(*marker_).adjusted(-margin, -margin, margin, margin), 6, 6);
}

}  // namespace configurator::touch
