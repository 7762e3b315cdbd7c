#pragma once

#include <QList>
#include <QString>

class QEvent;
class QKeyEvent;
class QLineEdit;
class QWidget;

// How text boxes get the focus, and what is typed or pasted into them.
namespace platform {

QLineEdit* lineEditOf(QWidget* control);  // the text box of a line edit or an editable combo box, or null

void focusAndSelect(QLineEdit& edit);  // what the user types next replaces the text
enum class Direction { Up, Down };
// Moves the focus from `box` to the next text box above or below. If there is no such box, the focus stays in `box`.
// The text of the box that now has the focus is selected, so that the user can replace it by typing.
void focusNeighbour(QLineEdit& box, Direction direction);
// Makes Enter move the focus from each box to the next visible one, and from the last box to the first. The text of the
// box that gets the focus is selected.
void setEnterOrder(const QList<QLineEdit*>& boxes);

// After which clicks into a box its text is selected, so that the next text replaces it.
enum class SelectingClick {
  Each,        // for a number, which is mostly typed anew
  UnlessName,  // likewise, but a name that the user has just typed there by mistake stays, and is refused in his sight
  First,       // the click that gives the box the focus; the next one places the cursor, to correct a code
};
void selectOnClick(QLineEdit& edit, SelectingClick click = SelectingClick::Each);
// Lets a click on `shownText`, such as the old value, count as one behind the text of `input`. Text that the user
// selects in a read-only box, for example to copy it, stays selected, but what he then types goes to `input`, too.
void leadClicksTo(QLineEdit& input, QWidget& shownText);

// Whether the key types a character or pastes text. The text() of a key that pastes is no character, and may be empty.
// On Windows, AltGr counts as Ctrl and Alt. It never types a plain letter, which is a shortcut such as Ctrl+Alt+B.
bool typesCharacter(const QKeyEvent& key);
// Whether the user can write into the control: false for a read-only text box, too.
bool takesText(const QWidget& control);
// Types into `box` a character that the user has typed elsewhere. The character replaces any selected text.
void typeInto(QWidget& box, QEvent& keyPress);

// Returns the text as it is seen: without characters that have no width, such as a soft hyphen. Each kind of blank
// becomes a plain one, and a letter and its accent become one character.
QString visibleText(QString text);
// Returns the text without the tabs and line ends around it, which come with a cell that is copied from a spreadsheet.
QString withoutCellEnds(QString text);
// Called after each change of the text. If the user has made it, keeps the visibleText() withoutCellEnds(). A file box
// only loses these ends, because the name of a file may have characters that nobody sees. The text is entered anew, so
// that undo never brings the removed characters back.
void keepVisibleText(QLineEdit& box);

}  // namespace platform
