#pragma once

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

// Lists the sizes of all databases, such as their numbers of records and the lengths of their texts. dimensionsFile()
// returns the path of the file that has these sizes.
QString dimensionsFile(const Session& session);
Lines listDimensions(const Session& session);

}  // namespace configurator::structure
