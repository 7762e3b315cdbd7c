#include "platform/doubleclickfilter.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QPushButton>
#include <QStyleHints>
#include <QToolBar>
#include <utility>

namespace platform {
namespace {

constexpr auto everyClickProperty = "eachClick";

bool isNear(const QPointF& point, const QPointF& other) {
  const QPointF delta = point - other;
  const int maxDistance = QGuiApplication::styleHints()->mouseDoubleClickDistance();
  return qAbs(delta.x()) <= maxDistance && qAbs(delta.y()) <= maxDistance;
}

}  // namespace

bool DoubleClickFilter::accept(QWidget& target, const QMouseEvent& event) {
  if (event.type() == QEvent::MouseButtonRelease)
    return !std::exchange(dropsRelease_, false);
  const auto interval = static_cast<quint64>(QGuiApplication::styleHints()->mouseDoubleClickInterval());
  const bool isDoubleClick = event.button() == lastButton_ && event.timestamp() - lastPressTime_ < interval &&
                             isNear(event.globalPosition(), lastPressPosition_);
  lastButton_ = event.button();
  lastPressTime_ = event.timestamp();
  lastPressPosition_ = event.globalPosition();
  dropsRelease_ = !deadline_.hasExpired() || !isAccepted(target, isDoubleClick);
  if (!dropsRelease_)
    lastTarget_ = &target;
  return !dropsRelease_;
}

bool DoubleClickFilter::isAccepted(const QWidget& target, bool isDoubleClick) const {
  if (!isDoubleClick)
    return true;
  const bool isCommand =
      qobject_cast<const QPushButton*>(&target) != nullptr || qobject_cast<const QToolBar*>(target.parentWidget());
  const bool actsOnce = isCommand && !target.property(everyClickProperty).toBool();
  return lastTarget_ == &target && !actsOnce;
}

void acceptEveryClick(QWidget& button) {
  button.setProperty(everyClickProperty, true);
}

}  // namespace platform
