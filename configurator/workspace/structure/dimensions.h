#pragma once

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

// Lists the format numbers of all databases together. dimensionsFile() returns the path of the file that has them.
QString dimensionsFile(const Session& session);
Lines listDimensions(const Session& session);

}  // namespace configurator::structure
