#pragma once

#include <functional>

#include "configurator/settings/entries.h"

// The other settings on their way from and to the register or the open configuration, whichever the session works on.
// An error is reported in the main window's list and in the trace file; telling the user is up to the caller.
namespace configurator {

using ShareDone = std::function<void(int done, int all)>;

struct SettingsResult {
  bool complete = true;
  QString reason{};       // why it is not, for the user
  QStringList refused{};  // the changed settings that the register did not take

  bool succeeded() const { return complete && refused.isEmpty(); }
};

// In place of what the entries held. After a failure they must not be saved.
SettingsResult LEGGIINFOPERALTREIMPOSTAZIONI(Session& session, SettingEntries& entries, const ShareDone& share);
SettingsResult AGGIORNADATABASEPERALTREIMPOSTAZIONI(Session& session, SettingEntries& entries, const ShareDone& share);

}  // namespace configurator
