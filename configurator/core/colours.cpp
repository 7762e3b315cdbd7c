#include "configurator/core/colours.h"

#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr int digitCount = 6;

}  // namespace

QString swapRedAndBlue(const QString& colour, ZeroFill zeroFill) {
  const QString sixDigits = zeroFill == ZeroFill::Leading ? colour.right(digitCount).rightJustified(digitCount, u'0')
                                                          : colour.left(digitCount).leftJustified(digitCount, u'0');
  return sixDigits.mid(4, 2) + sixDigits.mid(2, 2) + sixDigits.mid(0, 2);
}

QString darkShade(const QString& colour) {
  const quint32 value = platform::leadingHex(colour);
  QString shade;
  for (const int shift : {16, 8, 0}) {
    const quint32 component = value >> shift & 0xFF;
    shade += platform::upperHex((component + 2) / 5, 2);
  }
  return shade;
}

}  // namespace configurator
