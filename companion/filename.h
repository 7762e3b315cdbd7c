#pragma once

#include <functional>

#include "platform/boxes.h"

namespace companion {

// Asks for the name of a file until one will do, or the user gives up and it is empty. A name that would not do stands
// in the next box to be corrected, and stays in the request for who asks once more later.
QString askForName(
    platform::boxes::FileRequest& request, const std::function<bool(const QString& path)>& willDo,
    const std::function<bool()>& givesUp = [] { return true; });

}  // namespace companion
