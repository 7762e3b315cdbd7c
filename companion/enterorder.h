#pragma once

#include <QList>

class QLineEdit;

namespace companion {

// Lets Enter lead from each box to the next visible one, and from the last to the first. Its text is then selected.
void setEnterOrder(const QList<QLineEdit*>& boxes);

}  // namespace companion
