#pragma once

#include "configurator/shell/mainwindow.h"
#include "platform/record.h"

// What the user can do with the configurations of the archive.
namespace configurator {

// What other folders do for a configuration; the program hands it over.
struct ConfigurationServices {
  std::function<void(Session&)> takeDescriptionLimits{};  // of the session's configuration
  std::function<int(Session&)> checkConfiguration{};      // 0: it may be used; otherwise the user knows why

  std::function<platform::Window*(Session&, caller::Code, QWidget* owner)> makeExchangeWindow{};
  EditorFactory makeCopyWindow{};  // copies a database from another configuration

  // Chosen bar-code PLUs for the linked register.
  EditorFactory makePluSendingWindow{};
  // 0: they fit; NotChecked: the register does not take any, and the user knows why.
  std::function<int(Session&, const platform::Record&)> findBarCodeMisfit{};
};

// What every action works with.
struct Desk {
  Session& session;
  MainWindow& window;
  ConfigurationServices services;
};

// Something to do with the configuration that the user picks for it.
struct Action {
  ArchiveAction kind;
  const char* icon;
  Text title, titleEnd;                          // joined
  void (*run)(Desk& desk, const QString& name);  // calls endAction() unless the user may pick again
  bool destructive = false;                      // what is gone does not come back
};
const Action* findAction(ArchiveAction number);  // null when nothing is pending

void endAction(Desk& desk);                       // the commands take the panel's place again
void runAction(Desk& desk, const QString& name);  // runs the pending action; an empty name: none is picked

void addConfiguration(Desk& desk);
void downloadNewConfiguration(Desk& desk);

void dropUnfilled(Session& session);  // the folder that a command made, when no data came into it

}  // namespace configurator
