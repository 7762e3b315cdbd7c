#pragma once

#include <QPushButton>

#include "configurator/settings/settingsresult.h"
#include "configurator/shell/unsaved.h"
#include "platform/window.h"

// What the windows that edit the register's parameters do alike.
namespace configurator {

// Work on a register takes a while: a notice with a bar stands over the window for that long.
using ParameterJob = std::function<SettingsResult(const ShareDone&)>;
SettingsResult readWithNotice(Session& session, platform::Window& window, const ParameterJob& job);
SettingsResult saveWithNotice(Session& session, platform::Window& window, const ParameterJob& job);

QPushButton* buttonFor(QAction& action);

}  // namespace configurator
