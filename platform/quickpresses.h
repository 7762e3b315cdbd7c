#pragma once

#include <QDeadlineTimer>
#include <QPoint>
#include <QPointer>
#include <QWidget>

class QMouseEvent;

namespace platform {

// What the hand does twice and the user means once. The second press of a double click belongs to what the first one
// hit: where a window or a box has come or gone meanwhile it would land in something that nobody has aimed at. A push
// button and a tool bar's button act only once for both.
class QuickPresses {
 public:
  // Until then a press belongs to the double click that started the program.
  explicit QuickPresses(QDeadlineTimer start = {}) : start_(start) {}

  bool isMeant(QWidget& target, const QMouseEvent& event);  // a press or its release; else nobody gets it

 private:
  bool isMeant(const QWidget& target, bool isQuick) const;

  QDeadlineTimer start_;
  QPointer<QWidget> target_;  // of the last press that was meant
  Qt::MouseButton button_ = Qt::NoButton;
  quint64 time_ = 0;
  QPointF place_;
  bool dropsRelease_ = false;
};

// For a button that moves on, as to the next page or the next hit.
void takeEachClick(QWidget& button);

}  // namespace platform
