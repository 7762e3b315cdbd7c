#include "configurator/core/colours.h"

#include "platform/numbers.h"

namespace configurator {
namespace {

constexpr int digits = 6;

}  // namespace

QString swapRedAndBlue(const QString& colour, FillWithZeros where) {
  const QString full = where == FillWithZeros::InFront ? colour.right(digits).rightJustified(digits, u'0')
                                                       : colour.left(digits).leftJustified(digits, u'0');
  return full.mid(4, 2) + full.mid(2, 2) + full.mid(0, 2);
}

QString darkShade(const QString& colour) {
  const QString turned = swapRedAndBlue(colour, FillWithZeros::InFront);
  QString shade;
  for (int pair = 0; pair < digits; pair += 2) {
    const quint32 component = platform::leadingHex(turned.mid(pair, 2));
    shade += platform::upperHex((component + 2) / 5, 2);
  }
  return shade;
}

}  // namespace configurator
