#pragma once

#include <QLineEdit>

#include "platform/formfocus.h"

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

}  // namespace configurator
