#include "configurator/transfer/paintthrottle.h"

#include <QCoreApplication>
#include <utility>

namespace configurator {

PaintThrottle::PaintThrottle(QWidget& window, std::function<void()> prepare)
    : window_(window), updateControls_(std::move(prepare)) {
  timer_.setSingleShot(true);
  connect(&timer_, &QTimer::timeout, this, &PaintThrottle::paintPending);
  window.installEventFilter(this);
}

PaintThrottle::~PaintThrottle() {
  updateControls_();
  paintPending();
}

bool PaintThrottle::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::UpdateRequest)
    return false;
  isPaintPending_ = timer_.isActive();
  if (isPaintPending_)
    return true;
  timer_.start(interval);
  updateControls_();
  return false;
}

// Sends again the paint request that eventFilter() held back. Qt itself sends no further request until the window has
// been painted.
void PaintThrottle::paintPending() {
  if (std::exchange(isPaintPending_, false))
    QCoreApplication::postEvent(&window_, new QEvent(QEvent::UpdateRequest), Qt::LowEventPriority);
}

}  // namespace configurator
