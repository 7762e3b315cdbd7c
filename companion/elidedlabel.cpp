#include "companion/elidedlabel.h"

#include <QEvent>
#include <QPainter>
#include <QStyle>

namespace companion {

ElidedLabel::ElidedLabel(QWidget* parent) : QLabel(parent) {
  setTextFormat(Qt::PlainText);
  setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
}

QSize ElidedLabel::minimumSizeHint() const {
  return {0, QLabel::minimumSizeHint().height()};
}

bool ElidedLabel::event(QEvent* event) {
  if (event->type() == QEvent::ToolTip)
    setToolTip(elidedText() == text() ? QString() : "<nobr>" + text().toHtmlEscaped() + "</nobr>");
  return QLabel::event(event);
}

void ElidedLabel::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  drawFrame(&painter);
  style()->drawItemText(&painter, textArea(), static_cast<int>(alignment()), palette(), isEnabled(), elidedText(),
                        foregroundRole());
}

QRect ElidedLabel::textArea() const {
  return contentsRect().adjusted(margin(), 0, -margin(), 0);
}

QString ElidedLabel::elidedText() const {
  // One pixel more, because elidedText() measures in fractions and the size hint in whole pixels. Otherwise a text that
  // just fits would be shortened.
  return fontMetrics().elidedText(text(), Qt::ElideMiddle, textArea().width() + 1);
}

}  // namespace companion
