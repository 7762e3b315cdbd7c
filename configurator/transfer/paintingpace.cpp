#include "configurator/transfer/paintingpace.h"

#include <QCoreApplication>
#include <utility>

namespace configurator {

PaintingPace::PaintingPace(QWidget& window, std::function<void()> prepare)
    : window_(window), prepare_(std::move(prepare)) {
  rest_.setSingleShot(true);
  connect(&rest_, &QTimer::timeout, this, &PaintingPace::catchUp);
  window.installEventFilter(this);
}

PaintingPace::~PaintingPace() {
  prepare_();
  catchUp();
}

bool PaintingPace::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::UpdateRequest)
    return false;
  behind_ = rest_.isActive();
  if (behind_)
    return true;
  rest_.start(interval);
  prepare_();
  return false;
}

// Sends the paint request again that eventFilter() held back. Qt itself sends no further request until the window has
// been painted.
void PaintingPace::catchUp() {
  if (std::exchange(behind_, false))
    QCoreApplication::postEvent(&window_, new QEvent(QEvent::UpdateRequest), Qt::LowEventPriority);
}

}  // namespace configurator
