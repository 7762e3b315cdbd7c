#include "companion/enterorder.h"

#include <QLineEdit>

#include "platform/textboxes.h"

namespace companion {

void setEnterOrder(const QList<QLineEdit*>& boxes) {
  for (qsizetype index = 0; index < boxes.size(); ++index) {
    QObject::connect(boxes[index], &QLineEdit::returnPressed, boxes[index], [boxes, index] {
      qsizetype next = index;
      do
        next = (next + 1) % boxes.size();
      while (!boxes[next]->isVisible());
      platform::focusAndSelect(*boxes[next]);
    });
  }
}

}  // namespace companion
