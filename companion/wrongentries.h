#pragma once

#include <QList>
#include <QWidget>

namespace companion {

// Colours boxes red, because their entries are wrong. The first one gets the focus, with its text selected. Each box
// stays red until the user types into it or comes back to it.
void markWrong(const QList<QWidget*>& boxes);
void unmark(QWidget& box);

}  // namespace companion
