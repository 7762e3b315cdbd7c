#pragma once

#include "memory_tools/image/image.h"

namespace memory_tools {

// What the target release has brought and the image does not hold, with the values of a new register.
std::vector<Item> addedItems(const Machine& image, const QString& target);

}  // namespace memory_tools
