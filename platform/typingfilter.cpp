#include "platform/typingfilter.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <algorithm>
#include <array>

#include "platform/textboxes.h"

namespace platform {
namespace {

// Boxes that ask for a file, a colour or a text have a line edit, and take keys at once.
bool isMessageBoxOpen() {
  const QWidget* const box = QApplication::activeModalWidget();
  return box != nullptr && box->findChild<QLineEdit*>() == nullptr;
}

bool pressesButton(const QKeyEvent& keyPress) {
  return keyPress.key() == Qt::Key_Space && qobject_cast<QAbstractButton*>(QApplication::focusWidget()) != nullptr;
}

bool answersBox(const QKeyEvent& keyPress) {
  return keyPress.key() == Qt::Key_Return || keyPress.key() == Qt::Key_Enter || pressesButton(keyPress);
}

// Whether the user may mean a digit: while Num Lock is off, the keypad has arrows in place of digits, and he may not
// have noticed. In a message box, he means the arrows.
bool mayMeanDigit(const QKeyEvent& keyPress) {
  return keyPress.modifiers().testFlag(Qt::KeypadModifier) && !answersBox(keyPress) && !isMessageBoxOpen();
}

bool isText(const QKeyEvent& keyPress) {
  const bool isInMenu = QApplication::activePopupWidget() != nullptr;
  return (typesCharacter(keyPress) || mayMeanDigit(keyPress)) && !isInMenu && !pressesButton(keyPress);
}

bool endsText(const QKeyEvent& keyPress) {
  constexpr std::array keys{Qt::Key_Escape, Qt::Key_Left, Qt::Key_Right, Qt::Key_Up, Qt::Key_Down};
  return std::ranges::find(keys, keyPress.key()) != keys.end() || answersBox(keyPress);
}

}  // namespace

bool TypingFilter::accept(const QKeyEvent& keyPress) {
  constexpr int pauseAfterText = 1000;
  constexpr int pauseAfterEnter = 250;  // a scanner may send it twice, but nobody answers a box so quickly
  const bool isDropped = isMessageBoxOpen() && !textEnd_.hasExpired() && keyPress.key() != Qt::Key_Escape;
  // A dropped Tab prolongs the pause: the box must not take the Enter behind a Tab that it has not got. But a user who
  // presses Enter again and again wants to answer the box.
  if (isText(keyPress) || (isDropped && !answersBox(keyPress)))
    textEnd_.setRemainingTime(pauseAfterText);
  else if (!isDropped && endsText(keyPress))
    textEnd_.setRemainingTime(answersBox(keyPress) && !textEnd_.hasExpired() ? pauseAfterEnter : 0);
  return !isDropped;
}

}  // namespace platform
