#pragma once

#include <QPushButton>

#include "configurator/settings/settingsresult.h"
#include "configurator/shell/discarding.h"
#include "platform/window.h"

// Shared by the windows that edit parameters.
namespace configurator {

// A job reads or saves the parameters of a window. On a register this takes a while, so a notice with a progress bar is
// shown until the job is done. Before a job sends anything to a register, saveWithNotice() calls
// Link::checkBeforeSending(). If this check fails, the job does not run, and the result has the reason.
using ParameterJob = std::function<SettingsResult(const ShowProgress&)>;
SettingsResult readWithNotice(Session& session, platform::Window& window, const ParameterJob& job);
SettingsResult saveWithNotice(Session& session, platform::Window& window, const ParameterJob& job);

QPushButton* makeButtonFor(QAction& action);

}  // namespace configurator
