#include "platform/picklist.h"

#include <QKeyEvent>

namespace platform {

PickList::PickList(QWidget* parent) : NameList(parent) {
  connect(this, &QListWidget::itemClicked, this, &PickList::picked);
}

void PickList::keyPressEvent(QKeyEvent* event) {
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (!isEnter || currentItem() == nullptr || isNameMissing())
    return NameList::keyPressEvent(event);
  endName();
  Q_EMIT picked(currentItem());
}

}  // namespace platform
