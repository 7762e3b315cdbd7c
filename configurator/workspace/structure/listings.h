#pragma once

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

std::span<const Listing> listings();  // in the order of the menu

}  // namespace configurator::structure
