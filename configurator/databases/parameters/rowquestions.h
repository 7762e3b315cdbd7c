#pragma once

#include "configurator/databases/parameters/parametertable.h"

// A row is edited in input boxes, one for each cell, the clicked one first. Cancelling one ends that, and keeps what
// was answered until then. "-" or one blank clears a cell like an emptied box, and after an answer that the cell cannot
// hold the box comes again.
namespace configurator {

void askForTable(const Session& session, int row, int clicked, Cells& cells);
void askForStoredTable(const Session& session, int row, int clicked, Cells& cells);  // in the open configuration
void askForVariant(const Session& session, int row, int clicked, Cells& cells);

int storedPriceLevels(const Session& session);  // the highest that a table of the open configuration can have

}  // namespace configurator
