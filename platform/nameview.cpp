#include "platform/nameview.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QKeyEvent>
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

// When the user pressed the last key, in milliseconds. If the PC is busy, the program handles the key much later.
qint64 keyTime = 0;

// A composed letter has no time of its own. It is taken to be handled as late as the key before it.
void setKeyTime(const QKeyEvent& key) {
  static qint64 delay = 0;
  const qint64 now = QDeadlineTimer::current().deadline();
  if (key.timestamp() != 0)
    delay = now - static_cast<qint64>(key.timestamp());
  keyTime = now - delay;
}

}  // namespace

template <typename View>
bool NameView<View>::isTyping() const {
  return !typedName_.isEmpty() && keyTime < nameEndTime_;
}

template <typename View>
void NameView<View>::keyboardSearch(const QString& text) {
  constexpr int maxPause = 1000;
  const bool continuesName = isTyping();
  if (text == u" " && !continuesName)
    return;  // Space has only selected the current item
  const bool repeatsLetter = !typedName_.isEmpty() && !text.isEmpty() && text.front().isLetter() &&
                             typedName_.count(text, Qt::CaseInsensitive) == typedName_.size();
  typedName_ = continuesName && !text.isEmpty() ? typedName_ + text : text;
  nameEndTime_ = keyTime + maxPause;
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
  setKeyTime(*event);
  const int key = event->key();
  const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
  const bool isStep = key >= Qt::Key_Home && key <= Qt::Key_PageDown;  // the arrow keys lie between them
  if (key == Qt::Key_Backspace && !typedName_.isEmpty())
    return keyboardSearch(std::exchange(typedName_, {}).chopped(1));  // replaces the name, as typedName_ is now empty
  if (isEnter && isNameMissing()) {
    nameEndTime_ = 0;  // the next letter begins another name, but Backspace still corrects this one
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
