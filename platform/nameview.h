#pragma once

#include <QDeadlineTimer>
#include <QListWidget>
#include <QTreeWidget>

namespace platform {

// A list or tree in which the user finds a name by typing its beginning. The search begins at the first item. If no
// name is found, no item stays selected, so that Enter takes no wrong one. Qt's own views search from the current item
// on, and keep it selected if they find nothing.
template <typename View>
class NameView : public View {
 public:
  using View::View;

  // Selects the first item that begins with the typed text, or else with this text without accents and special
  // characters. If there is none, no item is selected. The same letter again and again leads from item to item.
  void keyboardSearch(const QString& text) override;
  void endName() { keyboardSearch({}); }  // the next letter begins another name
  void reset() override;                  // for new items: forgets the letters, too
  // Whether the user has typed a name that the view lacks. Enter then has no effect, until he selects an item.
  bool isNameMissing() const { return hasNoMatch_ && !this->selectionModel()->hasSelection(); }
  const QString& typedName() const { return typedName_; }

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  bool isTyping() const;  // whether the key that is being handled continues the typed name
  QModelIndex findName(const QString& beginning) const;
  QModelIndex findNextName(const QString& letter) const;
  void select(const QModelIndex& index);

  QString typedName_;
  bool hasNoMatch_ = false;     // no item fits the typed name
  QDeadlineTimer typingPause_;  // a letter that comes later begins another name
  quint64 lastKeyTime_ = 0;     // when the last letter was typed; 0: not known
};

extern template class NameView<QListWidget>;
extern template class NameView<QTreeWidget>;

using NameList = NameView<QListWidget>;
using NameTree = NameView<QTreeWidget>;

}  // namespace platform
