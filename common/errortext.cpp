#include "common/errortext.h"

namespace common {

QString italianErrorText(const platform::RunTimeError& error, const char* routine) {
  return QStringLiteral("Errore : %1   (%2)\r\nnel modulo %3.")
      .arg(QString::number(error.number()), error.description(), QString::fromLatin1(routine));
}

}  // namespace common
