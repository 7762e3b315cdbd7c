#pragma once

#include "configurator/settings/settingentries.h"
#include "configurator/settings/settingsresult.h"

// These functions read and save the settings of the window "Other settings": on the register or in the open
// configuration, whichever the session works on. Errors go to the main window's list; the caller has to tell the user.
namespace configurator {

// Replaces all entries by those that were read. If SettingsResult::complete is false, reading has failed, and the
// entries must not be saved.
SettingsResult readSettings(Session& session, SettingEntries& entries, const ShowProgress& showProgress);
// Reads the register's receipt and invoice numbers again if the user has entered new ones, because the shop may have
// gone on selling since the window opened. The new numbers stay as they are.
SettingsResult updateDocumentNumbers(Session& session, SettingEntries& entries);
SettingsResult writeSettings(Session& session, SettingEntries& entries, const ShowProgress& showProgress);

}  // namespace configurator
