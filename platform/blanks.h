#pragma once

#include <QString>

namespace platform {

// Removes the blanks at both ends. Only code 32 counts as a blank: a tab or a no-break space may be part of the text.
QString trimBlanks(QStringView text);

}  // namespace platform
