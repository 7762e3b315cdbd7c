#pragma once

#include <QDeadlineTimer>
#include <QPoint>
#include <QPointer>
#include <QWidget>

class QMouseEvent;

namespace platform {

// Finds out which mouse presses the user means. The second press of a double click counts only on the control that the
// first press hit, as a window may have opened or closed under the pointer meanwhile. On a push button or a tool bar's
// button it does not count, because the command would run twice.
class QuickPresses {
 public:
  // A press before this time belongs to the double click that started the program, and does not count.
  explicit QuickPresses(QDeadlineTimer start = {}) : start_(start) {}

  bool acceptPress(QWidget& target, const QMouseEvent& event);  // false: the press or release must be dropped

 private:
  bool isAccepted(const QWidget& target, bool isQuick) const;

  QDeadlineTimer start_;
  QPointer<QWidget> target_;  // the control that the last counted press has hit
  Qt::MouseButton button_ = Qt::NoButton;
  quint64 time_ = 0;
  QPointF place_;
  bool dropsRelease_ = false;
};

// For a button that is pressed several times in a row, such as "next page": the second press of a double click acts
// like any other press.
void acceptEveryClick(QWidget& button);

}  // namespace platform
