#include "keyboard_setup/windows/modulebutton.h"

#include <QMouseEvent>
#include <QPainter>

#include "keyboard_setup/windows/drawings.h"

namespace keyboard_setup {
namespace {

constexpr int captionHeight = 20;
constexpr qreal dimmedOpacity = 0.6;

}  // namespace

ModuleButton::ModuleButton(const PictureInfo& picture, QWidget* parent)
    : QAbstractButton(parent), pictureInfo(picture) {
  setText(pictureInfo.caption);
  setContextMenuPolicy(Qt::PreventContextMenu);
  setAttribute(Qt::WA_Hover);
}

void ModuleButton::showDevice(const Device& device, bool isBeingPlaced) {
  if (std::exchange(device_, &device) != &device) {
    const bool isUnlit = device.kind == Kind::Display && &device != &defaultDevice(Kind::Display);
    drawing_.load(drawingFile(isUnlit ? "unlitdisplay" : pictureInfo.drawing));
  }
  isBeingPlaced_ = isBeingPlaced;
  update();
}

// Qt would give the focus of an empty setup to a hidden button, and from there to another setup.
void ModuleButton::setVisible(bool visible) {
  setFocusPolicy(visible ? Qt::StrongFocus : Qt::NoFocus);
  QAbstractButton::setVisible(visible);
}

void ModuleButton::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setOpacity(isBeingPlaced_ || !isEnabled() ? dimmedOpacity : 1);
  drawing_.render(&painter, rect());

  const QRect captionRect(0, height() - captionHeight - 1, width(), captionHeight);
  painter.setPen(palette().color(QPalette::Active, QPalette::Text));
  painter.drawText(captionRect, Qt::AlignCenter, text());
  if (pictureInfo.deviceKind == Kind::CardReader)  // nothing else tells the three readers apart
    painter.drawText(captionRect.translated(0, -captionHeight + 4), Qt::AlignCenter, device_->setting);

  // Unlike hasFocus(), focusWidget() still returns this button while a menu has the focus. So the frame stays and shows
  // to which module the commands of the menu apply.
  const bool isSelected = isBeingPlaced_ || parentWidget()->focusWidget() == this;
  if (isSelected || (pictureInfo.opensKeyMap && isEnabled() && underMouse())) {
    painter.setPen(QPen(palette().color(QPalette::Highlight), isSelected ? 2 : 1));
    painter.drawRoundedRect(QRectF(rect()).adjusted(1, 1, -1, -1), 4, 4);
  }
}

void ModuleButton::mousePressEvent(QMouseEvent* event) {
  QAbstractButton::mousePressEvent(event);
  event->accept();  // otherwise this button would not get the release of the right mouse button
}

void ModuleButton::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::RightButton)
    Q_EMIT rightClicked(event->globalPosition().toPoint());
  else
    QAbstractButton::mouseReleaseEvent(event);
}

}  // namespace keyboard_setup
