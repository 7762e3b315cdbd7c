#include "configurator/databases/editor/input.h"

namespace configurator {

Input::Input() : Input(nullptr, new QLineEdit) {}

Input::Input(QWidget* widget, QLineEdit* edit) : control(widget == nullptr ? edit : widget), lineEdit(edit) {
  setParent(control);
  connect(lineEdit, &QLineEdit::textEdited, this, &Input::edited);
}

void Input::resetFor(const QString& oldValue) {
  oldValue_ = oldValue;
  lineEdit->setText({});  // unlike clear(), this leaves nothing that Escape could take back
}

}  // namespace configurator
