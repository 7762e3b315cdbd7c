#include "configurator/core/checksum.h"

#include <numeric>

#include "platform/ansi.h"
#include "platform/numbers.h"

namespace configurator {

QString checksumText(qint64 sum) {
  return platform::upperHex(static_cast<quint16>(sum), 4);
}

QString checksumOf(const platform::RecordFile& file, const QString& storedChecksum) {
  const QByteArray storedBytes = platform::toAnsi(storedChecksum);
  return checksumText(std::accumulate(storedBytes.begin(), storedBytes.end(), file.byteSum(),
                                      [](qint64 sum, char byte) { return sum - static_cast<unsigned char>(byte); }));
}

}  // namespace configurator
