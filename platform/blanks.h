#pragma once

#include <QString>

namespace platform {

// At both ends. Blanks are code 32 only: what else looks like one may be part of a text.
QString trimBlanks(QStringView text);

}  // namespace platform
