#include "platform/enteredvalues.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>

namespace platform {

QStringList enteredValues(const QWidget& place) {
  QStringList entries;
  for (const QWidget* control : place.findChildren<QWidget*>()) {
    if (const auto* box = qobject_cast<const QLineEdit*>(control); box != nullptr && !box->isReadOnly()) {
      entries += box->text();
    } else if (const auto* choice = qobject_cast<const QComboBox*>(control); choice != nullptr) {
      entries += choice->currentText();
    } else if (const auto* button = qobject_cast<const QAbstractButton*>(control);
               button != nullptr && button->isCheckable()) {
      entries += QString::number(button->isChecked());
    } else if (const auto* list = qobject_cast<const QListWidget*>(control); list != nullptr) {
      for (int row = 0; row < list->count(); ++row)
        entries += QString::number(list->item(row)->isSelected());
    }
  }
  return entries;
}

}  // namespace platform
