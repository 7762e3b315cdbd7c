#include "configurator/core/settings.h"

#include "configurator/core/report.h"
#include "platform/inifile.h"

namespace configurator {

void readPort(Session& session, const QString& file) {
  attempt(session, {.routine = "LEGGIINIFILE", .module = "Routine_G", .box = ErrorContext::Box::None},
          [&] { session.port = common::readPortSettings(file); });
}

void readReaderConnection(Session& session, const QString& file) {
  session.barCodeReaderConnection = platform::readIniValue(file, "BCR", "Connessione");
}

bool writeReaderConnection(const Session& session, const QString& file) {
  return platform::writeIniValue(file, "BCR", "Connessione", session.barCodeReaderConnection.trimmed());
}

}  // namespace configurator
