#pragma once

#include <QStringList>
#include <memory>

#include "configurator/core/session.h"

namespace configurator {

struct StartUp {
  std::unique_ptr<Session> session;  // none: the program has to end, and the user has been told why
  QStringList notes;                 // for the information list
};

// Readies what the whole program takes for granted: model, language and its texts, port and work folder.
StartUp startUp(const QString& commandLine);

// Keeps port and language in Config.ini, for installations that have this file.
void saveConfigIni(const Session& session);

}  // namespace configurator
