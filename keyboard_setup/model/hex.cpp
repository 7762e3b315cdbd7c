#include "keyboard_setup/model/hex.h"

#include "platform/blanks.h"
#include "platform/numbers.h"

namespace keyboard_setup {

QString hexDump(QByteArrayView data) {
  constexpr int bytesPerLine = 16;
  QString text;
  for (qsizetype index = 0; index < data.size(); ++index)
    text += platform::upperHex(quint8(data[index]), 2) + ((index + 1) % bytesPerLine == 0 ? "  \r\n" : "  ");
  return text;
}

qint32 parseHexNumber(QStringView text) {
  constexpr qint32 overflowLimit = 0x7FFFFFF;
  qint32 value = 0;
  for (const QChar character : platform::trimBlanks(text)) {
    const qsizetype digit = QStringView(u"0123456789ABCDEF").indexOf(character, 0, Qt::CaseInsensitive);
    if (digit < 0 || value > overflowLimit)
      return -1;
    value = value * 16 + qint32(digit);
  }
  return value;
}

}  // namespace keyboard_setup
