#pragma once

#include "memory_tools/image/image.h"

namespace memory_tools {

// Returns the items that are new in the target release and missing in the image, with default values.
std::vector<Item> addedItems(const RegisterMemory& memory, const QString& targetRelease);

}  // namespace memory_tools
