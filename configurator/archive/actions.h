#pragma once

#include "configurator/shell/mainwindow.h"

// What the user can do with the configurations of the archive.
namespace configurator {

// What every action works with.
struct ActionContext {
  Session& session;
  MainWindow& window;
};

// Something to do with the configuration that the user picks for it.
struct Action {
  ArchiveAction kind;
  const char* icon;
  Text title, titleEnd;                                      // joined
  void (*run)(ActionContext& context, const QString& name);  // calls endAction() unless the user may pick again
  bool destructive = false;                                  // what is gone does not come back
};
const Action* findAction(ArchiveAction number);  // null when nothing is pending

void endAction(ActionContext& context);                       // the commands take the panel's place again
void runAction(ActionContext& context, const QString& name);  // runs the pending action; an empty name: none is picked

void addConfiguration(ActionContext& context);
void downloadNewConfiguration(ActionContext& context);

void dropUnfilled(Session& session);  // the folder that a command made, when no data came into it

}  // namespace configurator
