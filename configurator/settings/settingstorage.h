#pragma once

#include "configurator/settings/settingentries.h"
#include "configurator/settings/settingsresult.h"

// The other settings on their way from and to the register or the open configuration, whichever the session works on.
// An error is reported in the main window's list and in the trace file; telling the user is up to the caller.
namespace configurator {

// In place of what the entries held. After a failure they must not be saved.
SettingsResult readSettings(Session& session, SettingEntries& entries, const ShareDone& share);
SettingsResult writeSettings(Session& session, SettingEntries& entries, const ShareDone& share);

}  // namespace configurator
