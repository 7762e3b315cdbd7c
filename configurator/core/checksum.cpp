#include "configurator/core/checksum.h"

#include <numeric>

#include "platform/ansi.h"
#include "platform/numbers.h"

namespace configurator {

QString CECKFILECRC(qint64 sum) {
  return platform::upperHex(static_cast<quint16>(sum), 4);
}

QString ELABORAZIONECRC(const platform::RecordFile& file, const QString& field) {
  const QByteArray own = platform::toAnsi(field);
  return CECKFILECRC(std::accumulate(own.begin(), own.end(), file.byteSum(),
                                     [](qint64 sum, char byte) { return sum - static_cast<unsigned char>(byte); }));
}

}  // namespace configurator
