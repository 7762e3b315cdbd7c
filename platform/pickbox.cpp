#include "platform/pickbox.h"

#include <QAbstractItemView>
#include <QKeyEvent>

#include "platform/textboxes.h"

namespace platform {

PickBox::PickBox(QLineEdit& edit) : edit_(edit) {
  view()->installEventFilter(this);  // gets the keys while the list is open
}

// The arrow keys lead from item to item, so the list keeps the focus even if a choice leads to another control.
void PickBox::keyPressEvent(QKeyEvent* event) {
  if (passOn(*event))
    return;
  const int oldIndex = currentIndex();
  QComboBox::keyPressEvent(event);
  if (currentIndex() != oldIndex)
    setFocus();
}

bool PickBox::eventFilter(QObject* watched, QEvent* event) {
  return (event->type() == QEvent::KeyPress && passOn(static_cast<QKeyEvent&>(*event))) ||
         QComboBox::eventFilter(watched, event);
}

bool PickBox::passOn(QKeyEvent& key) {
  if (!typesCharacter(key) || key.key() == Qt::Key_Space)  // Space opens the list
    return false;
  hidePopup();
  focusAndSelect(edit_);
  typeInto(edit_, key);
  return true;
}

}  // namespace platform
