#pragma once

#include <QString>

// The colours of touch keys are six hexadecimal digits: blue comes first in the program, red in the register's data.
namespace configurator {

enum class Zeros { InFront, Behind };  // where a text with fewer than six digits gets zeros
QString swapRedAndBlue(const QString& colour, Zeros zeros);
QString swappedDarkShade(const QString& colour);  // a fifth as bright, for the lower end of a key

}  // namespace configurator
