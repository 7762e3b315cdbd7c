#pragma once

#include "configurator/receipt/layout.h"
#include "configurator/settings/settingsresult.h"

// A layout on its way from and to the register, the open configuration or the pen drive, whichever the session works
// on. An error is traced here; telling the user is up to the caller.
namespace configurator::receipt {

// In place of what the layout held; a failure leaves it empty. Gives the session the layout's order of dates.
SettingsResult readLayout(Session& session, Layout& layout, const ShareDone& share = {});
SettingsResult writeLayout(Session& session, Layout& layout, const ShareDone& share = {});

}  // namespace configurator::receipt
