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

// Returns the window to which the control belongs. A menu and the list of a combo box belong to the window that has
// opened them.
QWidget* windowOf(const QWidget& control) {
  QWidget* window = control.window();
  while (window->windowType() == Qt::Popup && window->parentWidget() != nullptr)
    window = window->parentWidget()->window();
  return window;
}

}  // namespace

bool DoubleClickFilter::accept(QWidget& target, const QMouseEvent& event) {
  const bool isRelease = event.type() == QEvent::MouseButtonRelease;
  const bool wasPressed = std::exchange(isPressed_, !isRelease);
  if (isRelease)
    return !std::exchange(dropsRelease_, false);
  // On Wayland, the X server reports each press twice if the mouse was unplugged while the program started. Qt takes
  // each second report for a double click. It belongs to one only if the user has pressed twice.
  if (wasPressed && event.timestamp() == lastPressTime_ && lastTarget_ == &target)
    return isDoubleClick_ && isAccepted(target);
  // A finger, or a quick hand with a mouse, does not hit the same place twice. Within a window, such a press may be
  // meant for a neighbouring control.
  constexpr int maxDistanceAcrossWindows = 40;  // pixels
  const QStyleHints& hints = *QGuiApplication::styleHints();
  QWidget* const window = windowOf(target);
  const int maxDistance = lastWindow_ == window ? hints.mouseDoubleClickDistance() : maxDistanceAcrossWindows;
  const QPointF distance = event.globalPosition() - lastPressPosition_;
  isDoubleClick_ = event.button() == lastButton_ &&
                   event.timestamp() - lastPressTime_ < quint64(hints.mouseDoubleClickInterval()) &&
                   qAbs(distance.x()) <= maxDistance && qAbs(distance.y()) <= maxDistance;
  lastButton_ = event.button();
  lastPressTime_ = event.timestamp();
  lastPressPosition_ = event.globalPosition();
  lastWindow_ = window;
  dropsRelease_ = !deadline_.hasExpired() || !isAccepted(target);
  if (!dropsRelease_)
    lastTarget_ = &target;
  return !dropsRelease_;
}

bool DoubleClickFilter::isAccepted(const QWidget& target) const {
  if (!isDoubleClick_)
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
