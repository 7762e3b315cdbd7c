#pragma once

#include <QDeadlineTimer>
#include <QPoint>
#include <QPointer>
#include <QWidget>

class QMouseEvent;

namespace platform {

// Finds the mouse presses that the user did not mean, so that Application can ignore them. The second press of a double
// click is ignored if it hits another control than the first press, because a window may have opened or closed under
// the pointer meanwhile. It is usually ignored on a push button or a tool bar's button, too, because the command would
// run twice.
class DoubleClickFilter {
 public:
  // All presses before the given time are ignored: they may be the second press of the double click that started the
  // program.
  explicit DoubleClickFilter(QDeadlineTimer deadline = {}) : deadline_(deadline) {}

  bool accept(QWidget& target, const QMouseEvent& event);  // false: the press or release must be dropped
  void endDoubleClick() { lastButton_ = Qt::NoButton; }    // the user has typed: the next press is a click of its own

 private:
  bool isAccepted(const QWidget& target) const;

  QDeadlineTimer deadline_;
  QPointer<QWidget> lastTarget_;  // the control that the last accepted press has hit
  QPointer<QWidget> lastWindow_;  // null if the window of the last press has been deleted
  Qt::MouseButton lastButton_ = Qt::NoButton;
  quint64 lastPressTime_ = 0;
  QPointF lastPressPosition_;
  bool isPressed_ = false;
  bool isDoubleClick_ = false;  // the last press was the second one of a double click
  bool dropsRelease_ = false;
};

// For a button that is pressed several times in a row, such as "next page": the second press of a double click acts
// like any other press.
void acceptEveryClick(QWidget& button);

}  // namespace platform
