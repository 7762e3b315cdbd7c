#pragma once

#include "configurator/receipt/layout.h"
#include "configurator/settings/settingsresult.h"

// Reads and writes a layout where the session works: on the register, in the open configuration or in a pen drive's
// files. Errors are written to the trace file; callers show the result to the user.
namespace configurator::receipt {

// Replaces the whole layout and sets session.dateOrder. If reading fails, the layout is empty, and session.dateOrder
// stays as it was.
SettingsResult readLayout(Session& session, Layout& layout, const ShowProgress& showProgress = {});
SettingsResult writeLayout(Session& session, Layout& layout, const ShowProgress& showProgress = {});

}  // namespace configurator::receipt
