#pragma once

#include <QStringList>

class QWidget;

namespace platform {

// What the user has entered or chosen in the controls of a widget. A window compares it with the entries that it began
// with, to ask before changes are lost.
QStringList enteredValues(const QWidget& place);

}  // namespace platform
