#pragma once

#include <QLineEdit>

#include "platform/textboxes.h"

namespace configurator {

// Whether the key applies the row that the user edits, and leads to the next row or the one above.
inline bool leadsToOtherRow(int key) {
  return key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Down || key == Qt::Key_Up;
}

// For Escape: takes back all that the user has typed into a text box. Returns false if there is nothing to take back.
inline bool undoTyping(QWidget* control) {
  QLineEdit* const box = platform::lineEditOf(control);
  if (box == nullptr)
    return false;
  const QString typedText = box->text();
  while (box->isUndoAvailable())
    box->undo();
  return box->text() != typedText;
}

// Whether the user types on a field that takes no text: the focus is then in a box that only shows a value, or in no
// control at all.
inline bool typesOutsideInput(const QKeyEvent& key, const QWidget& window) {
  QWidget* const control = window.focusWidget();
  const QLineEdit* const box = platform::lineEditOf(control);
  return platform::typesCharacter(key) &&
         (box != nullptr ? box->isReadOnly() : control == nullptr || control == &window);
}

}  // namespace configurator
