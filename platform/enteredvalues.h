#pragma once

#include <QStringList>

class QWidget;

namespace platform {

// Returns what the user has entered or chosen in the line edits, combo boxes, check boxes, radio buttons and lists of a
// widget. A window compares this with the values that it began with, and asks the user before changes are lost.
QStringList enteredValues(const QWidget& container);

}  // namespace platform
