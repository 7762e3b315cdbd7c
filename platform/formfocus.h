#pragma once

class QLineEdit;
class QWidget;

// How the focus moves between the text boxes of a form.
namespace platform {

QLineEdit* lineEditOf(QWidget* control);  // the text box of a line edit or an editable combo box, or null

enum class Direction { Up, Down };
// Moves the focus from `box` to the next text box above or below. If there is no such box, the focus stays in `box`.
// The text of the box that now has the focus is selected, so that the user can replace it by typing.
void focusNeighbour(QLineEdit& box, Direction direction);

// Lets a click on `shownText`, such as the old value, count as one behind the text of `input`. Text that the user
// selects in a read-only box, for example to copy it, stays selected, but what he then types goes to `input`, too.
void leadClicksTo(QLineEdit& input, QWidget& shownText);

}  // namespace platform
