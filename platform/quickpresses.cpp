#include "platform/quickpresses.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QPushButton>
#include <QStyleHints>
#include <QToolBar>
#include <utility>

namespace platform {
namespace {

constexpr auto eachClick = "eachClick";

bool isNear(const QPointF& place, const QPointF& other) {
  const QPointF way = place - other;
  const int distance = QGuiApplication::styleHints()->mouseDoubleClickDistance();
  return qAbs(way.x()) <= distance && qAbs(way.y()) <= distance;
}

}  // namespace

bool QuickPresses::acceptPress(QWidget& target, const QMouseEvent& event) {
  if (event.type() == QEvent::MouseButtonRelease)
    return !std::exchange(dropsRelease_, false);
  const auto interval = static_cast<quint64>(QGuiApplication::styleHints()->mouseDoubleClickInterval());
  const bool isQuick =
      event.button() == button_ && event.timestamp() - time_ < interval && isNear(event.globalPosition(), place_);
  button_ = event.button();
  time_ = event.timestamp();
  place_ = event.globalPosition();
  dropsRelease_ = !start_.hasExpired() || !isAccepted(target, isQuick);
  if (!dropsRelease_)
    target_ = &target;
  return !dropsRelease_;
}

bool QuickPresses::isAccepted(const QWidget& target, bool isQuick) const {
  if (!isQuick)
    return true;
  const bool isCommand =
      qobject_cast<const QPushButton*>(&target) != nullptr || qobject_cast<const QToolBar*>(target.parentWidget());
  const bool actsOnce = isCommand && !target.property(eachClick).toBool();
  return target_ == &target && !actsOnce;
}

void acceptEveryClick(QWidget& button) {
  button.setProperty(eachClick, true);
}

}  // namespace platform
