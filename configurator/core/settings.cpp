#include "configurator/core/settings.h"

#include "configurator/core/report.h"
#include "platform/inifile.h"

namespace configurator {

void readPort(Session& session, const QString& file) {
  attempt(session, {.name = "LEGGIINIFILE", .module = "Routine_G", .box = Trap::Box::None},
          [&] { session.port = common::readPortSettings(file); });
}

void readReaderPlace(Session& session, const QString& file) {
  session.readerPlace = platform::readProfile(file, "BCR", "Connessione");
}

bool writeReaderPlace(const Session& session, const QString& file) {
  return platform::writeProfile(file, "BCR", "Connessione", session.readerPlace.trimmed());
}

}  // namespace configurator
