#pragma once

#include <Qt>

namespace configurator {

// Whether the key applies the row that the user edits, and leads to the next row or the one above.
inline bool leadsToOtherRow(int key) {
  return key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Down || key == Qt::Key_Up;
}

}  // namespace configurator
