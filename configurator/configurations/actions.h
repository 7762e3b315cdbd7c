#pragma once

#include "configurator/shell/mainwindow.h"
#include "platform/record.h"

// What the user can do with the configurations of the archive.
namespace configurator {

// What other folders do for a configuration; the program hands it over.
struct ConfigurationServices {
  std::function<void(Session&)> EstraiLimitiDescrittori{};          // of the session's configuration
  std::function<int(Session&)> VERIFICACONGRUENZACONFIGURAZIONE{};  // 0: it may be used; otherwise the user knows why

  std::function<platform::Window*(Session&, caller::Code, QWidget* owner)> Archivi{};  // exports and imports
  EditorFactory TransfDB{};  // copies a database from another configuration

  // Chosen bar-code PLUs for the linked register.
  EditorFactory FindPLuSUFile{};
  // 0: they fit; NotChecked: the register does not take any, and the user knows why.
  std::function<int(Session&, const platform::Record&)> VERIFICACONGRUENZADATIFORMATDESCR_PLUBCR{};
};

// What every action works with.
struct Desk {
  Session& session;
  Main& window;
  ConfigurationServices services;
};

// Something to do with the configuration that the user picks for it.
struct Action {
  AzioneRichiesta number;
  const char* icon;
  Text title, titleEnd;                          // joined
  void (*run)(Desk& desk, const QString& name);  // calls endAction() unless the user may pick again
  bool destructive = false;                      // what is gone does not come back
};
const Action* findAction(AzioneRichiesta number);  // null when nothing is pending

void endAction(Desk& desk);                            // the commands take the panel's place again
void COMMAND2_CLICK(Desk& desk, const QString& name);  // runs the pending action; an empty name: none is picked

void AggancioNuovoCliente(Desk& desk);
void ScaricaConfigurazioneDaECR(Desk& desk);

void dropUnfilled(Session& session);  // the folder that a command made, when no data came into it

}  // namespace configurator
