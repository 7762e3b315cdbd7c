#pragma once

#include "configurator/shell/mainwindow.h"

// What the user can do with the configurations of the archive.
namespace configurator {

// What every action works with.
struct Desk {
  Session& session;
  MainWindow& window;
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
