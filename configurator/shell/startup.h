#pragma once

#include <QStringList>
#include <memory>

#include "configurator/core/session.h"

namespace configurator {

struct StartUp {
  std::unique_ptr<Session> session;  // null: the program must end, and the user has been told why
  QStringList messages;              // for the main window's list
};

// Prepares what the whole program needs: model, language and its texts, port and work folder. If no model is named, the
// program works for the VELMORA 240.
StartUp prepareSession(const QString& modelName);

// Saves the port and the language in Config.ini. A missing file is not created.
void updateConfigIni(const Session& session);

}  // namespace configurator
