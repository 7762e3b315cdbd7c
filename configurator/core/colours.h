#pragma once

#include <QString>

// The colours of touch keys are texts of six hexadecimal digits. In the program, the two digits for blue come first, in
// the register's data those for red.
namespace configurator {

enum class ZeroFill { Leading, Trailing };  // where a text with fewer than six digits gets zeros
QString swapRedAndBlue(const QString& colour, ZeroFill zeroFill);
QString darkShade(const QString& colour);  // a fifth as bright, for a key's lower end

}  // namespace configurator
