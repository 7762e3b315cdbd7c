#include "platform/nameview.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopeGuard>
#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr auto matchFlags = Qt::MatchStartsWith | Qt::MatchWrap | Qt::MatchRecursive;

bool isSpecial(QChar character) {
  return !character.isLetterOrNumber() && character != u'_';
}

// Returns the typed text as it may stand in a name without special characters: accents are dropped, and "_" replaces
// each other special character. Special characters at the end of the text are dropped, too: there, an apostrophe mostly
// stands for an accent.
QString plainName(const QString& typedText) {
  QString name = typedText.normalized(QString::NormalizationForm_D);
  name.removeIf([](QChar character) { return character.isMark(); });
  while (!name.isEmpty() && isSpecial(name.back()))
    name.chop(1);
  std::ranges::replace_if(name, isSpecial, u'_');
  return name;
}

constexpr int maxPause = 1000;  // milliseconds

quint64 keyTime = 0;  // when the user pressed the last key, in milliseconds; 0: not known, as for a composed letter

}  // namespace

// If the PC is busy, the program handles a key much later than the user pressed it. He may have typed on at once, or
// after he has seen the last letter's effect.
template <typename View>
bool NameView<View>::isTyping() const {
  const bool hasTypedOn = keyTime != 0 && keyTime < lastKeyTime_ + maxPause;
  return !typedName_.isEmpty() && (hasTypedOn || !typingPause_.hasExpired());
}

template <typename View>
void NameView<View>::keyboardSearch(const QString& text) {
  const bool continuesName = isTyping();
  if (text == u" " && !continuesName)
    return;  // Space has only selected the current item
  const bool repeatsLetter = !typedName_.isEmpty() && !text.isEmpty() && text.front().isLetter() &&
                             typedName_.count(text, Qt::CaseInsensitive) == typedName_.size();
  typedName_ = continuesName && !text.isEmpty() ? typedName_ + text : text;
  lastKeyTime_ = keyTime;
  // The pause begins when the user sees the letter's effect. It can take long to show what belongs to the selected
  // item.
  const auto beginPause = qScopeGuard([this] { typingPause_.setRemainingTime(maxPause); });
  if (text.isEmpty())
    return;
  QModelIndex match;
  if (continuesName || !repeatsLetter)
    match = findName(typedName_);
  if (!match.isValid() && repeatsLetter)
    match = findNextName(text);
  if (!match.isValid() && text == u" ")
    return;  // the selected item stays, because the name may go on
  if (!match.isValid())
    match = findName(plainName(typedName_));
  hasNoMatch_ = !match.isValid();
  if (match.isValid())
    select(match);
  else
    this->clearSelection();  // the current item stays, so that the arrow keys go on from there
}

template <typename View>
void NameView<View>::reset() {
  typedName_.clear();
  hasNoMatch_ = false;
  View::reset();
}

template <typename View>
QModelIndex NameView<View>::findName(const QString& beginning) const {
  if (beginning.isEmpty())
    return {};  // match() would return the first item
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
void NameView<View>::select(const QModelIndex& index) {
  this->scrollTo(index);  // Qt itself does not scroll if the item is already the current one
  this->setCurrentIndex(index);
}

template <typename View>
void NameView<View>::keyPressEvent(QKeyEvent* event) {
  keyTime = event->timestamp();
  const int key = event->key();
  const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
  const bool isStep = key >= Qt::Key_Home && key <= Qt::Key_PageDown;  // the arrow keys lie between them
  if (key == Qt::Key_Backspace && !typedName_.isEmpty())
    return keyboardSearch(std::exchange(typedName_, {}).chopped(1));  // replaces the name, as typedName_ is now empty
  if (isEnter && isNameMissing()) {
    typingPause_ = {};  // the next letter begins another name, but Backspace still corrects this one
    lastKeyTime_ = 0;
    return QApplication::beep();
  }
  if (isEnter || isStep)
    endName();
  if (key == Qt::Key_Space && isTyping())
    return keyboardSearch(event->text());
  View::keyPressEvent(event);
  if (isStep && isNameMissing())
    select(this->currentIndex());  // there is no other item to lead to
}

template <typename View>
void NameView<View>::mousePressEvent(QMouseEvent* event) {
  endName();
  View::mousePressEvent(event);
}

template class NameView<QListWidget>;
template class NameView<QTreeWidget>;

}  // namespace platform
