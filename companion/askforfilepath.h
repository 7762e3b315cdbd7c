#pragma once

#include <functional>

#include "platform/boxes.h"

namespace companion {

// Asks the user for a file until accept() accepts the choice. If the user cancels, confirmCancel() decides whether to
// stop asking and return an empty path. Each chosen path is stored in `request`, so that the next box proposes it for
// correction.
QString askForFilePath(
    platform::boxes::FileRequest& request, const std::function<bool(const QString& path)>& accept,
    const std::function<bool()>& confirmCancel = [] { return true; });

}  // namespace companion
