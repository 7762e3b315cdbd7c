#include "configurator/databases/editor/input.h"

namespace configurator {

Input::Input() : Input(nullptr, new QLineEdit) {}

Input::Input(QWidget* whole, QLineEdit* typedInto) : control(whole == nullptr ? typedInto : whole), box(typedInto) {
  setParent(control);
  connect(box, &QLineEdit::textEdited, this, &Input::edited);
}

void Input::resetFor(const QString& valueRead) {
  oldValue_ = valueRead;
  box->clear();
}

}  // namespace configurator
