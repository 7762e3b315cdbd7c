#include "platform/blanks.h"

namespace platform {

QStringView unpadded(QStringView text) {
  while (text.startsWith(u' '))
    text = text.sliced(1);
  while (text.endsWith(u' '))
    text.chop(1);
  return text;
}

QString trimBlanks(QStringView text) {
  return unpadded(text).toString();
}

}  // namespace platform
