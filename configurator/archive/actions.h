#pragma once

#include "configurator/shell/mainwindow.h"

// What the user can do with the configurations of the archive.
namespace configurator {

struct ActionContext {
  Session& session;
  MainWindow& window;
};

// An action on a configuration. The user first chooses the action, then the configuration.
struct Action {
  ArchiveAction kind;
  const char* icon;
  Text title, titleEnd;  // shown as one text
  // Runs the action, and usually calls endPendingAction(). If the action cannot run, for example because the register
  // is not ready for an upload, it may stay pending: the user can then pick a configuration again.
  void (*run)(ActionContext& context, const QString& configurationName);
  bool isDestructive = false;  // only the panel's button runs it, not a double click or Enter in the list
};
const Action* findAction(ArchiveAction kind);  // null for ArchiveAction::None

// Ends the pending action, that is, the action for which the user picks a configuration. The main window then shows its
// commands again.
void endPendingAction(ActionContext& context);
// Runs session.archiveAction, the pending action, on the configuration of this name. If the name is empty, tells the
// user to pick a configuration.
void runPendingAction(ActionContext& context, const QString& configurationName);

// createConfiguration() and downloadConfiguration() ask for the configuration's name. They then open the transfer
// window, which fills the configuration with the data of the default configuration or of the register.
void createConfiguration(ActionContext& context);
void downloadConfiguration(ActionContext& context);

void removeUnfilledFolder(Session& session);  // removes the folder of a new configuration if no files came into it

}  // namespace configurator
