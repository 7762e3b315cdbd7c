#pragma once

#include "configurator/workspace/structure/listing.h"

namespace configurator::structure {

// dimensionsFilePath() returns the path of the file with the sizes of all databases, such as their numbers of records.
// listDimensions() reads this file and returns the lines that are shown to the user.
QString dimensionsFilePath(const Session& session);
ListContent listDimensions(const Session& session);

}  // namespace configurator::structure
