#pragma once

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

// The dimensions of all databases at once.
QString dimensionsFile(const Session& session);
Lines listDimensions(const Session& session);

}  // namespace configurator::structure
