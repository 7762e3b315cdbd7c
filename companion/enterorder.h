#pragma once

#include <QList>

class QLineEdit;

namespace companion {

// Makes Enter move the focus from each box to the next visible one, and from the last box to the first. The text of the
// box that gets the focus is selected.
void setEnterOrder(const QList<QLineEdit*>& boxes);

}  // namespace companion
