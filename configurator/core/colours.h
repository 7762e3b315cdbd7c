#pragma once

#include <QString>

// The keys of the touch models have their colours as six hexadecimal digits: blue first in the program, red first in
// the register's files.
namespace configurator {

enum class Zeros { InFront, Behind };                  // what a shorter text lacks
QString RUOTARGB(const QString& colour, Zeros zeros);  // from one order to the other
QString COLORE20(const QString& colour);               // the dark end of a key, in the other order

// Red, green and blue, 0 to 65280 each, of a colour whose lowest byte is red.
struct CanaliColore {
  quint16 RossoVertice;
  quint16 VerdeVertice;
  quint16 BluVertice;
};
CanaliColore SCOMPONICOLORE(quint32 colour);

}  // namespace configurator
