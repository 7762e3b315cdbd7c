#include "platform/textboxes.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QLineEdit>
#include <QMouseEvent>
#include <utility>

namespace platform {
namespace {

QRect areaInWindow(const QLineEdit& box) {
  return {box.mapTo(box.window(), QPoint()), box.size()};
}

// Whether the user can type into the box. The box of a combo box does not count: there the arrows choose an entry.
bool isTextBox(const QLineEdit& box) {
  return box.isVisible() && box.isEnabled() && !box.isReadOnly() && (box.focusPolicy() & Qt::TabFocus) != 0 &&
         qobject_cast<QComboBox*>(box.parentWidget()) == nullptr;
}

// Whether the control that loses the focus will get it back, for example from its context menu.
bool comesBack(const QFocusEvent& event) {
  return event.reason() == Qt::PopupFocusReason || event.reason() == Qt::ActiveWindowFocusReason;
}

// Selects the whole text of a box after a click into the box, unless the user has selected a part of the text with the
// mouse. This happens when the mouse button is released, because pressing the button removes any selection.
class ClickSelector : public QObject {
 public:
  ClickSelector(QLineEdit& edit, SelectingClick click) : QObject(&edit), edit_(edit), click_(click) {}

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::FocusIn)
      bringsFocus_ = static_cast<const QFocusEvent*>(event)->reason() == Qt::MouseFocusReason;
    if (event->type() != QEvent::MouseButtonRelease)
      return false;
    const bool holdsName = !edit_.text().isEmpty() && edit_.text().front().isLetter();
    const bool selectsAgain = click_ == SelectingClick::Each || (click_ == SelectingClick::UnlessName && !holdsName);
    if ((std::exchange(bringsFocus_, false) || selectsAgain) && !edit_.hasSelectedText())
      edit_.selectAll();
    return false;
  }

 private:
  QLineEdit& edit_;
  const SelectingClick click_;
  bool bringsFocus_ = false;  // the mouse button that has given the box the focus is still pressed
};

class ClickLeader : public QObject {
 public:
  ClickLeader(QLineEdit& input, QWidget& shownText) : QObject(&shownText), input_(input) {}

  bool eventFilter(QObject* shownText, QEvent* event) override {
    const auto* const box = qobject_cast<QLineEdit*>(shownText);
    const bool isClick = event->type() == QEvent::MouseButtonRelease &&
                         static_cast<const QMouseEvent*>(event)->button() == Qt::LeftButton &&
                         (box == nullptr || !box->hasSelectedText());
    const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (isPress || (event->type() == QEvent::FocusOut && !comesBack(static_cast<const QFocusEvent&>(*event))))
      isClicked_ = isPress;
    const bool isTyped =
        isClicked_ && event->type() == QEvent::KeyPress && typesCharacter(static_cast<const QKeyEvent&>(*event));
    if (!input_.isEnabled() || !(isClick || isTyped)) {
      // A read-only box would take the key that pastes without a word. The window tells the user why it cannot be done.
      const bool isPasting =
          event->type() == QEvent::KeyPress && static_cast<const QKeyEvent&>(*event).matches(QKeySequence::Paste);
      if (isPasting)
        event->ignore();
      return isPasting;
    }
    click();
    if (isTyped)
      typeInto(input_, *event);
    return true;
  }

 private:
  void click() {
    input_.setFocus(Qt::MouseFocusReason);
    input_.end(false);
    // The end of a click selects the text, if selectOnClick() wants it.
    QMouseEvent release(QEvent::MouseButtonRelease, {}, {}, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&input_, &release);
  }

  QLineEdit& input_;
  bool isClicked_ = false;  // the shown text has got the focus from a click, and still has it
};

}  // namespace

QLineEdit* lineEditOf(QWidget* control) {
  auto* const comboBox = qobject_cast<QComboBox*>(control);
  return comboBox != nullptr ? comboBox->lineEdit() : qobject_cast<QLineEdit*>(control);
}

void focusAndSelect(QLineEdit& edit) {
  edit.setFocus();
  edit.selectAll();
}

void focusNeighbour(QLineEdit& box, Direction direction) {
  const QRect area = areaInWindow(box);
  QLineEdit* neighbour = &box;
  int shortestDistance = 0;
  for (QLineEdit* other : box.window()->findChildren<QLineEdit*>()) {
    const QRect otherArea = areaInWindow(*other);
    const int distance =
        direction == Direction::Down ? otherArea.top() - area.bottom() : area.top() - otherArea.bottom();
    const bool isInColumn = otherArea.left() <= area.right() && otherArea.right() >= area.left();
    if (distance > 0 && isInColumn && isTextBox(*other) && (neighbour == &box || distance < shortestDistance)) {
      neighbour = other;
      shortestDistance = distance;
    }
  }
  focusAndSelect(*neighbour);
}

void setEnterOrder(const QList<QLineEdit*>& boxes) {
  for (qsizetype index = 0; index < boxes.size(); ++index) {
    QObject::connect(boxes[index], &QLineEdit::returnPressed, boxes[index], [boxes, index] {
      qsizetype next = index;
      do
        next = (next + 1) % boxes.size();
      while (!boxes[next]->isVisible());
      focusAndSelect(*boxes[next]);
    });
  }
}

void selectOnClick(QLineEdit& edit, SelectingClick click) {
  edit.installEventFilter(new ClickSelector(edit, click));
}

void leadClicksTo(QLineEdit& input, QWidget& shownText) {
  shownText.installEventFilter(new ClickLeader(input, shownText));
  // A box is outlined while the mouse is over it. Without this attribute, the outline would stay after a click.
  shownText.setAttribute(Qt::WA_Hover);
}

bool typesCharacter(const QKeyEvent& key) {
  if (key.matches(QKeySequence::Paste))
    return true;
  if (key.text().isEmpty() || !key.text().front().isPrint())
    return false;
  const Qt::KeyboardModifiers modifiers = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
  const bool isPlainLetter = key.text().front().toUpper() >= u'A' && key.text().front().toUpper() <= u'Z';
  return modifiers == Qt::NoModifier || (modifiers == (Qt::ControlModifier | Qt::AltModifier) && !isPlainLetter);
}

bool takesText(const QWidget& control) {
  return control.testAttribute(Qt::WA_InputMethodEnabled) && !control.inherits("QAbstractItemView");
}

void typeInto(QWidget& box, QEvent& keyPress) {
  box.ensurePolished();  // else a box that is not shown yet would keep the invisible characters of a pasted text
  QCoreApplication::sendEvent(&box, &keyPress);
}

QString visibleText(QString text) {
  text.removeIf([](QChar character) { return character.category() == QChar::Other_Format; });
  for (QChar& character : text)
    if (character.category() == QChar::Separator_Space)
      character = u' ';
  return text.normalized(QString::NormalizationForm_C);
}

QString withoutCellEnds(QString text) {
  constexpr QStringView cellEnds = u"\t\r\n";
  while (!text.isEmpty() && cellEnds.contains(text.back()))
    text.chop(1);
  while (!text.isEmpty() && cellEnds.contains(text.front()))
    text.remove(0, 1);
  return text;
}

void keepVisibleText(QLineEdit& box) {
  const QString text = box.text();
  const bool isFileName = box.window()->inherits("QFileDialog");
  const auto visible = [isFileName](const QString& part) { return isFileName ? part : visibleText(part); };
  const QString start = withoutCellEnds(visible(text.first(box.cursorPosition())));
  const QString newText = start + visible(text.sliced(box.cursorPosition()));
  const bool isUndoing = box.isRedoAvailable();
  const bool isSetByProgram = !box.isUndoAvailable();
  if (newText == text || isUndoing || isSetByProgram)
    return;
  box.undo();
  box.selectAll();
  box.insert(newText);
  box.setCursorPosition(static_cast<int>(start.size()));
}

}  // namespace platform
