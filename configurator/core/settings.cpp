#include "configurator/core/settings.h"

#include "configurator/core/report.h"
#include "platform/inifile.h"

namespace configurator {

void LEGGIINIFILE(Session& session, const QString& file) {
  trapped(session, {.name = "LEGGIINIFILE", .module = "Routine_G", .box = Trap::Box::None},
          [&] { session.port = common::readPortSettings(file); });
}

void LEGGIBCRFILE(Session& session, const QString& file) {
  session.ConnessioneBcr = platform::readProfile(file, "BCR", "Connessione");
}

bool SCRIVIBCRFILE(const Session& session, const QString& file) {
  return platform::writeProfile(file, "BCR", "Connessione", session.ConnessioneBcr.trimmed());
}

}  // namespace configurator
