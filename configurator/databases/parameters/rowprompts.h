#pragma once

#include "configurator/databases/parameters/parametertable.h"

// The user edits a cell in an input box. If the row has no name yet, a box for each of the other cells follows. An
// empty answer, "-" or one blank clears a cell. After an answer that the cell cannot hold, the box appears again. If
// the user cancels a box, the boxes for the other cells do not appear, and his earlier answers are kept. Only a
// modifier needs a text and a group: if one of them is missing, promptForModifier() asks for it again.
//
// Each function returns false if the user has cancelled the last box, or dropped his changes.
namespace configurator {

bool promptForRestaurantTable(const Session& session, int tableNumber, int firstCell, Cells& cells);
bool promptForWorkspaceTable(const Session& session, int tableNumber, int firstCell, Cells& cells);
bool promptForModifier(const Session& session, int row, int firstCell, Cells& cells);

}  // namespace configurator
