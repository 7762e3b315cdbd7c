#include "configurator/keyboard/classic/keybutton.h"

#include <QStyleOptionButton>
#include <QStylePainter>

#include "platform/controls.h"

namespace configurator::classic {
namespace {

constexpr int captionFlags = Qt::AlignCenter | Qt::TextWordWrap;

}  // namespace

KeyButton::KeyButton(Layer layer) : layer_(layer) {
  QFont smallFont = font();
  smallFont.setPointSizeF(8.25);
  setFont(smallFont);
  setCheckable(true);
  setAutoExclusive(true);
}

void KeyButton::setState(KeyState state) {
  setEnabled(state == KeyState::Enabled);
  setHidden(state == KeyState::Hidden);
  platform::setBackground(*this, state == KeyState::Disabled ? QColor(platform::colours::lightGrey) : Qt::white);
}

QRect KeyButton::captionRect() const {
  return rect().adjusted(4, 1, -4, -1);  // leaves room at the sides for the frame of a checked key
}

bool KeyButton::showsWholeCaption() const {
  return text().isEmpty() || captionRect().contains(fontMetrics().boundingRect(captionRect(), captionFlags, text()));
}

void KeyButton::paintEvent(QPaintEvent*) {
  QStyleOptionButton option;
  initStyleOption(&option);
  option.state.setFlag(QStyle::State_On, false);  // otherwise a checked key would be grey, like a disabled key
  QStylePainter painter(this);
  painter.drawPrimitive(QStyle::PE_PanelButtonCommand, option);
  painter.setPen(isEnabled() ? palette().color(QPalette::ButtonText) : QColor(platform::colours::secondaryText));
  painter.drawText(captionRect(), captionFlags, text());
  if (!isChecked())
    return;
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(layerColour(layer_), 3));
  painter.drawRoundedRect(QRectF(rect()).adjusted(1.5, 1.5, -1.5, -1.5), 3, 3);
}

QString layerName(const Texts& texts, Layer layer) {
  return texts.trimmed(layerNames[layer]);
}

QColor layerColour(Layer layer) {
  return layer == Normal ? QColor(0x00, 0x96, 0x00) : QColor(platform::colours::darkBlue);
}

void placeKey(QGridLayout& layout, const KeyGroup::Grid& grid, int index, QWidget& button) {
  platform::retainSizeWhenHidden(button);
  const int column = index % grid.columnCount;
  layout.addWidget(&button, index / grid.columnCount, grid.isRightToLeft ? grid.columnCount - 1 - column : column);
}

}  // namespace configurator::classic
