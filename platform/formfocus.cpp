#include "platform/formfocus.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QLineEdit>
#include <QMouseEvent>

#include "platform/controls.h"
#include "platform/inputqueue.h"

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

void leadClicksTo(QLineEdit& input, QWidget& shownText) {
  shownText.installEventFilter(new ClickLeader(input, shownText));
  // A box is outlined while the mouse is over it. Without this attribute, the outline would stay after a click.
  shownText.setAttribute(Qt::WA_Hover);
}

}  // namespace platform
