#include "platform/quickpresses.h"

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
  const bool isDoubleClick =
      event.button() == button_ && event.timestamp() - time_ < interval && isNear(event.globalPosition(), position_);
  button_ = event.button();
  time_ = event.timestamp();
  position_ = event.globalPosition();
  dropsRelease_ = !deadline_.hasExpired() || !isAccepted(target, isDoubleClick);
  if (!dropsRelease_)
    target_ = &target;
  return !dropsRelease_;
}

bool DoubleClickFilter::isAccepted(const QWidget& target, bool isQuick) const {
  if (!isQuick)
    return true;
  const bool isCommand =
      qobject_cast<const QPushButton*>(&target) != nullptr || qobject_cast<const QToolBar*>(target.parentWidget());
  const bool actsOnce = isCommand && !target.property(everyClickProperty).toBool();
  return target_ == &target && !actsOnce;
}

void acceptEveryClick(QWidget& button) {
  button.setProperty(everyClickProperty, true);
}

}  // namespace platform
