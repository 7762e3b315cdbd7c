#pragma once

#include <QStringList>

class QWidget;

namespace platform {

// All that stands in the boxes, choices and lists of a widget where the user can change it. A window that would drop
// them compares them with those that it began with, and asks.
QStringList entriesOf(const QWidget& place);

}  // namespace platform
