#include "configurator/core/checksum.h"

#include <numeric>

#include "platform/ansi.h"

namespace configurator {

QString CECKFILECRC(qint64 sum) {
  return QString::number(static_cast<quint16>(sum), 16).toUpper().rightJustified(4, u'0');
}

QString ELABORAZIONECRC(const platform::RecordFile& file, const QString& field) {
  const QByteArray own = platform::toAnsi(field);
  return CECKFILECRC(std::accumulate(own.begin(), own.end(), file.byteSum(),
                                     [](qint64 sum, char byte) { return sum - static_cast<unsigned char>(byte); }));
}

}  // namespace configurator
