#include "configurator/keyboard/touch/colourbutton.h"

#include <QPainter>

namespace configurator::touch {
namespace {

constexpr qreal radius = 3;
constexpr qreal markerMargin = 4;

QRectF inset(const QRectF& area, qreal margin) {
  return area.adjusted(margin, margin, -margin, -margin);
}

}  // namespace

ColourButton::ColourButton(const QSize& minSize, QWidget* parent) : QAbstractButton(parent) {
  setMinimumSize(minSize);
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
  setAutoExclusive(true);
  setFocusPolicy(Qt::TabFocus);  // a click leaves the focus where the user is typing
}

void ColourButton::setLook(const Look& look) {
  look_ = look;
  setAccessibleName(look.caption);
  update();
}

void ColourButton::disableInteraction() {
  setFocusPolicy(Qt::NoFocus);
  setAttribute(Qt::WA_TransparentForMouseEvents);
  setAutoExclusive(false);
}

void ColourButton::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setOpacity(isEnabled() || !look_.fadesWhenDisabled ? 1 : 0.45);
  if (isChecked()) {
    painter.setPen(QPen(QColor(markerColour), 2.5));
    painter.drawRoundedRect(inset(rect(), 1.25), 2 * radius, 2 * radius);
  }
  const QRectF face = inset(rect(), (isCheckable() ? markerMargin : 0) + 0.5);
  painter.setPen(look_.background.darker(135));
  painter.setBrush(isDown() ? look_.background.darker(115) : look_.background);
  painter.drawRoundedRect(face, radius, radius);
  paintTexts(painter, face);
  if (hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange)) {
    painter.setPen(QPen(look_.textColour, 1, Qt::DotLine));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(inset(face, 2));
  }
}

void ColourButton::paintTexts(QPainter& painter, const QRectF& face) const {
  QTextOption option(Qt::AlignCenter);
  option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  painter.setPen(look_.textColour);
  painter.drawText(face.adjusted(2, 0, -2, 0), look_.caption, option);
  QFont cornerFont = font();
  cornerFont.setBold(false);
  cornerFont.setPointSizeF(7);
  painter.setFont(cornerFont);
  painter.drawText(face.adjusted(4, 2, 0, 0), look_.cornerText);
}

}  // namespace configurator::touch
