#include "configurator/shell/commandbutton.h"

#include <QStyleOptionButton>
#include <QStylePainter>

#include "platform/controls.h"

namespace configurator {
namespace {

constexpr int margin = 12;
constexpr int captionFlags = Qt::AlignVCenter | Qt::TextWordWrap;

}  // namespace

CommandButton::CommandButton(const char* icon, int height, QWidget* parent) : QPushButton(parent), height_(height) {
  setIcon(platform::icon(icon));
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  setAutoDefault(true);  // Enter presses it
}

// The size does not depend on the caption, so that the buttons stand in even columns.
QSize CommandButton::sizeHint() const {
  return {230, height_};
}

QSize CommandButton::minimumSizeHint() const {
  return {190, height_};
}

int CommandButton::pictureSize() const {
  return qMin(height_ * 6 / 10, 46);
}

QRect CommandButton::captionRect() const {
  return rect().adjusted(margin + pictureSize() + margin, 2, -margin / 2, -2);
}

bool CommandButton::showsWholeCaption() const {
  const QRect captionArea = captionRect();
  return captionArea.contains(fontMetrics().boundingRect(captionArea, captionFlags, text()));
}

void CommandButton::paintEvent(QPaintEvent*) {
  QStyleOptionButton option;
  initStyleOption(&option);
  option.text.clear();
  option.icon = {};
  option.features.setFlag(QStyleOptionButton::DefaultButton, false);  // the outline is enough to show the focus
  QStylePainter painter(this);
  painter.drawControl(QStyle::CE_PushButton, option);
  const int size = pictureSize();
  icon().paint(&painter, QRect(margin, (height() - size) / 2, size, size), Qt::AlignCenter,
               isEnabled() ? QIcon::Normal : QIcon::Disabled);
  painter.drawItemText(captionRect(), captionFlags, palette(), isEnabled(), text(), QPalette::ButtonText);
}

}  // namespace configurator
