#include "platform/namelist.h"

#include <QApplication>
#include <QKeyEvent>
#include <algorithm>

namespace platform {

void NameList::keyboardSearch(const QString& text) {
  constexpr int maxPause = 1000;
  const bool isTypingOn = isTyping();
  if (text == u" " && !isTypingOn)
    return;  // Space has only selected the current item
  const bool repeatsLetter = !typedName_.isEmpty() && !text.isEmpty() && text.front().isLetter() &&
                             typedName_.count(text, Qt::CaseInsensitive) == typedName_.size();
  typedName_ = isTypingOn && !text.isEmpty() ? typedName_ + text : text;
  typingPause_.setRemainingTime(maxPause);
  if (text.isEmpty())
    return;
  QListWidgetItem* match = nullptr;
  if (isTypingOn || !repeatsLetter)
    match = findItems(typedName_, Qt::MatchStartsWith).value(0);
  if (match == nullptr && repeatsLetter)
    match = findNextItem(text);
  if (match != nullptr)
    setCurrentItem(match);
  else if (text != u" ")
    clearSelection();  // the current item stays, so that the arrow keys go on from there
}

void NameList::reset() {
  typedName_.clear();
  QListWidget::reset();
}

// Returns the next item below the current one that begins with the letter. Behind the last one comes the first.
QListWidgetItem* NameList::findNextItem(const QString& letter) const {
  const QList<QListWidgetItem*> items = findItems(letter, Qt::MatchStartsWith);
  const auto next = std::ranges::find_if(items, [this](const auto* item) { return row(item) > currentRow(); });
  return next != items.end() ? *next : items.value(0);
}

void NameList::keyPressEvent(QKeyEvent* event) {
  const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  if (isEnter && isNameMissing())
    QApplication::beep();
  else if (event->key() == Qt::Key_Space && isTyping())
    keyboardSearch(event->text());
  else
    QListWidget::keyPressEvent(event);
}

}  // namespace platform
