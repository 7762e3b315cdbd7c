#include "configurator/settings/parameter.h"

#include <QLocale>

namespace configurator {

QString withDecimalComma(double amount) {
  return QString::number(amount, 'f', QLocale::FloatingPointShortest).replace(u'.', u',');
}

QString swapDayAndMonth(const QString& date) {
  return date.mid(2, 2) + date.left(2);
}

}  // namespace configurator
