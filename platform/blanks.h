#pragma once

#include <QString>

// Blanks are code 32 only: what else looks like one may be part of a text.
namespace platform {

QStringView unpadded(QStringView text);  // without those at both ends
QString trimBlanks(QStringView text);    // the same, as a text of its own

}  // namespace platform
