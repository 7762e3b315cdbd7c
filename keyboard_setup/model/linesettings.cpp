#include "keyboard_setup/model/linesettings.h"

#include <QStringList>
#include <algorithm>

namespace keyboard_setup {

LineSettings LineSettings::from(const QString& text) {
  const QStringList fields = text.toLower().split(u',');
  LineSettings settings;
  if (const int speed = fields.value(0).toInt(); std::ranges::count(speeds, speed) > 0)
    settings.speed = speed;
  if (const QString parity = fields.value(1); parity == u"o" || parity == u"e")
    settings.parity = parity.front().toLatin1();
  if (fields.value(2).startsWith(u'7'))
    settings.dataBits = 7;
  if (fields.value(3).startsWith(u'2'))
    settings.stopBits = 2;
  return settings;
}

QString LineSettings::text() const {
  return QStringLiteral("%1,%2,%3,%4").arg(speed).arg(parity).arg(dataBits).arg(stopBits);
}

void ChosenLine::setSettings(const QString& text) {
  if (text.startsWith(LineSettings::from(text).text(), Qt::CaseInsensitive))
    settings_ = text;
}

}  // namespace keyboard_setup
