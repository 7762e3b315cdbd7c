#include "configurator/settings/parameter.h"

#include <QLocale>

namespace configurator {

QString withDecimalComma(double amount) {
  return QString::number(amount, 'f', QLocale::FloatingPointShortest).replace(u'.', u',');
}

QString swapDayAndMonth(const QString& fourDigits) {
  return fourDigits.mid(2, 2) + fourDigits.left(2);
}

}  // namespace configurator
