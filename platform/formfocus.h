#pragma once

class QLineEdit;
class QWidget;

// How the focus moves between the text boxes of a form.
namespace platform {

QLineEdit* lineEditOf(QWidget* control);  // the text box of a line edit or an editable combo box, or null

enum class Direction { Up, Down };
// Moves the focus to the next box above or below. Without one, it stays. What the user types next replaces the text.
void focusNeighbour(QLineEdit& box, Direction direction);

}  // namespace platform
