#include "platform/nameview.h"

#include <QApplication>
#include <QKeyEvent>

namespace platform {
namespace {

constexpr auto matchFlags = Qt::MatchStartsWith | Qt::MatchWrap | Qt::MatchRecursive;

}  // namespace

template <typename View>
void NameView<View>::keyboardSearch(const QString& text) {
  constexpr int maxPause = 1000;
  const bool isTypingOn = isTyping();
  if (text == u" " && !isTypingOn)
    return;  // Space has only selected the current item
  const bool repeatsLetter = !typedName_.isEmpty() && !text.isEmpty() && text.front().isLetter() &&
                             typedName_.count(text, Qt::CaseInsensitive) == typedName_.size();
  typedName_ = isTypingOn && !text.isEmpty() ? typedName_ + text : text;
  typingPause_.setRemainingTime(maxPause);
  isMissing_ = false;
  if (text.isEmpty())
    return;
  QModelIndex match;
  if (isTypingOn || !repeatsLetter)
    match = findName(typedName_);
  if (!match.isValid() && repeatsLetter)
    match = findNextName(text);
  isMissing_ = !match.isValid();
  if (match.isValid())
    this->setCurrentIndex(match);
  else if (text != u" ")
    this->clearSelection();  // the current item stays, so that the arrow keys go on from there
}

template <typename View>
void NameView<View>::reset() {
  typedName_.clear();
  isMissing_ = false;
  View::reset();
}

template <typename View>
QModelIndex NameView<View>::findName(const QString& beginning) const {
  const QAbstractItemModel& model = *this->model();
  return model.match(model.index(0, 0), Qt::DisplayRole, beginning, 1, matchFlags).value(0);
}

// Returns the next item below the current one that begins with the letter. Behind the last one comes the first.
template <typename View>
QModelIndex NameView<View>::findNextName(const QString& letter) const {
  const QModelIndex current = this->currentIndex();
  if (!current.isValid())
    return findName(letter);
  const QModelIndexList matches = this->model()->match(current, Qt::DisplayRole, letter, 2, matchFlags);
  return matches.value(matches.value(0) == current ? 1 : 0, matches.value(0));
}

template <typename View>
void NameView<View>::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  if ((key == Qt::Key_Return || key == Qt::Key_Enter) && isNameMissing())
    return QApplication::beep();
  if (key == Qt::Key_Space && isTyping())
    return keyboardSearch(event->text());
  View::keyPressEvent(event);
  // Without another item to lead to, an arrow key selects the current one again.
  if ((key == Qt::Key_Up || key == Qt::Key_Down) && isNameMissing())
    this->selectionModel()->select(this->currentIndex(), QItemSelectionModel::ClearAndSelect);
}

template class NameView<QListWidget>;
template class NameView<QTreeWidget>;

}  // namespace platform
