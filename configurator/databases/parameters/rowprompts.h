#pragma once

#include "configurator/databases/parameters/parametertable.h"

// The user edits a row in input boxes, one for each cell, beginning with the cell that he clicked. If he cancels a box,
// usually no further one appears, and his earlier answers are kept. An empty answer, "-" or one blank clears a cell.
// After an answer that the cell cannot hold, the box appears again.
namespace configurator {

void promptForRestaurantTable(const Session& session, int tableNumber, int firstCell, Cells& cells);
void promptForWorkspaceTable(const Session& session, int tableNumber, int firstCell, Cells& cells);
void promptForModifier(const Session& session, int row, int firstCell, Cells& cells);

int maxPriceLevel(const Session& session);  // the highest price level for a table in files

}  // namespace configurator
