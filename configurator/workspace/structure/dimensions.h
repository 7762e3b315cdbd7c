#pragma once

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

// Lists the format numbers of all databases together.
QString dimensionsFile(const Session& session);
Lines listDimensions(const Session& session);

}  // namespace configurator::structure
