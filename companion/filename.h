#pragma once

#include <functional>

#include "platform/boxes.h"

namespace companion {

// Asks the user for a file until willDo() accepts the choice. If the user cancels, givesUp() decides whether to stop
// asking and return an empty path. The request keeps the last path, so that the next box proposes it for correction.
QString askForName(
    platform::boxes::FileRequest& request, const std::function<bool(const QString& path)>& willDo,
    const std::function<bool()>& givesUp = [] { return true; });

}  // namespace companion
