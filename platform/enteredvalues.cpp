#include "platform/enteredvalues.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>

namespace platform {

QStringList enteredValues(const QWidget& container) {
  QStringList values;
  for (const QWidget* control : container.findChildren<QWidget*>()) {
    if (const auto* lineEdit = qobject_cast<const QLineEdit*>(control);
        lineEdit != nullptr && !lineEdit->isReadOnly()) {
      values += lineEdit->text();
    } else if (const auto* comboBox = qobject_cast<const QComboBox*>(control); comboBox != nullptr) {
      values += comboBox->currentText();
    } else if (const auto* button = qobject_cast<const QAbstractButton*>(control);
               button != nullptr && button->isCheckable()) {
      values += QString::number(button->isChecked());
    } else if (const auto* list = qobject_cast<const QListWidget*>(control); list != nullptr) {
      for (int row = 0; row < list->count(); ++row)
        values += QString::number(list->item(row)->isSelected());
    }
  }
  return values;
}

}  // namespace platform
