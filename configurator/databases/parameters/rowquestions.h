#pragma once

#include "configurator/databases/parameters/parametertable.h"

// A row is edited in input boxes, one for each cell. An empty answer leaves the cell alone, "-" or one blank clears it,
// and after an answer that the cell cannot hold the box comes again. They return whether any was answered.
namespace configurator {

bool askForTable(const Session& session, int row, Cells& cells);
bool askForStoredTable(const Session& session, int row, Cells& cells);  // in the open configuration
bool askForVariant(const Session& session, int row, Cells& cells);

int storedPriceLevels(const Session& session);  // the highest that a table of the open configuration can have

}  // namespace configurator
