#pragma once

#include <QString>

// The keys of the touch models have their colours as six hexadecimal digits: blue first in the program, red first in
// the register's files.
namespace configurator {

enum class Zeros { InFront, Behind };                        // what a shorter text lacks
QString swapRedAndBlue(const QString& colour, Zeros zeros);  // from one order to the other
QString darkShade(const QString& colour);                    // the dark end of a key, in the other order

}  // namespace configurator
