#pragma once

#include <QPushButton>

#include "configurator/settings/settingsresult.h"
#include "configurator/shell/unsaved.h"
#include "platform/window.h"

// Shared by the windows that edit parameters.
namespace configurator {

// Reading or saving takes a while on a register. Until the job is done, a notice with a progress bar covers the window.
using ParameterJob = std::function<SettingsResult(const ShowProgress&)>;
SettingsResult readWithNotice(Session& session, platform::Window& window, const ParameterJob& job);
SettingsResult saveWithNotice(Session& session, platform::Window& window, const ParameterJob& job);

QPushButton* makeButtonFor(QAction& action);

}  // namespace configurator
